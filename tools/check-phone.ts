/**
 * Finds what is wrong with the phone projects without a build: a plugin that only one side knows or that stops Android's
 * build, a permission whose reason an iPhone could not give in the driver's language, and a version that is not the app's.
 */
import { readFileSync } from 'node:fs';

const read = (file: string): string => readFileSync(file, 'utf8');
const findAll = (text: string, pattern: RegExp): string[] =>
  Array.from(text.matchAll(pattern), ([, found]) => found);

interface Package {
  readonly version?: string;
  readonly dependencies?: Readonly<Record<string, string>>;
  /** What a Capacitor plugin brings for each platform. */
  readonly capacitor?: Readonly<Partial<Record<'android' | 'ios', unknown>>>;
}
const packageOf = (folder: string): Package => JSON.parse(read(`${folder}/package.json`)) as Package;

const problems: string[] = [];

/** Tells what only one of two lists has. */
function compare(expected: readonly string[], found: readonly string[], missing: string, left: string): void {
  problems.push(
    ...expected.filter((name) => !found.includes(name)).map((name) => `${missing} ${name}`),
    ...found.filter((name) => !expected.includes(name)).map((name) => `${left} ${name}`),
  );
}

const plugins = Object.keys(packageOf('.').dependencies ?? {}).map((name) => ({
  name,
  platforms: packageOf(`node_modules/${name}`).capacitor,
}));
const lists = {
  android: ['android/capacitor.settings.gradle', /new File\('\.\.\/node_modules\/(.+)\/android'\)/g],
  ios: ['ios/App/Podfile', /:path => '\.\.\/\.\.\/node_modules\/(?!@capacitor\/ios')(.+)'/g],
} as const;
for (const platform of ['android', 'ios'] as const) {
  const [file, pattern] = lists[platform];
  const installed = plugins.filter(({ platforms }) => platforms?.[platform]).map(({ name }) => name);
  compare(installed, findAll(read(file), pattern), `${file} lacks`, `${file} still has`);
}

const permit = 'android.r8.proguardAndroidTxt.disallowed=false';
if (!read('android/gradle.properties').split('\n').includes(permit)) {
  const stopping = plugins.filter(
    ({ name, platforms }) =>
      platforms?.android &&
      read(`node_modules/${name}/android/build.gradle`).includes('proguard-android.txt'),
  );
  problems.push(...stopping.map(({ name }) => `android/gradle.properties lacks ${permit} for ${name}`));
}

const reasons = findAll(read('ios/App/App/Info.plist'), /<key>(\w+UsageDescription)<\/key>/g);
for (const language of ['en', 'de', 'fr']) {
  const file = `ios/App/App/${language}.lproj/InfoPlist.strings`;
  compare(reasons, findAll(read(file), /^"(\w+)" = ".+";$/gm), `${file} lacks`, `Info.plist lacks`);
}

const project = 'ios/App/App.xcodeproj/project.pbxproj';
for (const version of findAll(read(project), /MARKETING_VERSION = (.+);/g)) {
  if (version !== packageOf('.').version) {
    problems.push(`${project} has version ${version}, package.json ${packageOf('.').version}`);
  }
}

if (problems.length > 0) {
  console.error(`${problems.join('\n')}\n\n"cap sync" brings the plugins into the phone projects.`);
  process.exitCode = 1;
}
