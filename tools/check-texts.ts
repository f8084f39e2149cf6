/**
 * Checks the texts in src/assets/i18n: every language has the same keys with the same parameters, the code uses
 * every key, and every key that the code names exists. What loads with the first screen names only texts that do so too.
 *
 * A key may be built from a prefix and a name ('error.message.' + name, `error.message.${name}`): then its prefix
 * stands for every key that begins with it.
 */
import { existsSync, globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

type Texts = Map<string, string>;
interface Mention {
  readonly text: string;
  readonly isPrefix: boolean;
  readonly place: string;
}

const languages = ['en', 'de', 'fr'];
const pluralEnding = /_plural$/;

function readTexts(language: string): Texts {
  const texts: Texts = new Map();
  const collect = (value: unknown, path: string): void => {
    if (typeof value === 'object' && value !== null && !Array.isArray(value)) {
      for (const [name, child] of Object.entries(value)) {
        collect(child, path ? `${path}.${name}` : name);
      }
    } else {
      texts.set(path, String(value));
    }
  };
  collect(JSON.parse(readFileSync(`src/assets/i18n/${language}.json`, 'utf8')), '');
  return texts;
}

const parameters = (text: string): string =>
  [...new Set(Array.from(text.matchAll(/{{\s*([^}]*?)\s*}}/g), ([, name]) => name))].sort().join(', ');

/**
 * Every quoted text that could be a key or the beginning of one, wherever it stands but in comments. The
 * translate service can also read a whole group at once.
 */
function mentionsIn(file: string): Mention[] {
  const source = readFileSync(file, 'utf8').replace(/^[ \t]*(?:\/\/|\/?\*).*$/gm, '');
  const quoted =
    /(\.(?:get|instant|stream|translate)\()?(['"`])([A-Za-z][\w-]*(?:\.[\w-]+)*\.?)(?:\2|(\$\{))/g;
  return Array.from(source.matchAll(quoted), (match) => {
    const [, read, , text, insertion] = match;
    const line = source.slice(0, match.index).split('\n').length;
    const isPrefix = text.endsWith('.') || (insertion !== undefined && text.includes('.'));
    const isGroup = read !== undefined && !isPrefix && !keys.has(text);
    return { text: isGroup ? `${text}.` : text, isPrefix: isPrefix || isGroup, place: `${file}:${line}` };
  });
}

/** The files that load with the first screen, and their templates. Records say nothing by themselves. */
function filesOfFirstScreen(): Set<string> {
  const files = new Set(['src/main.ts']);
  for (const file of files) {
    const imports = readFileSync(file, 'utf8').matchAll(
      /^(?:import|export)(?! type\b)[^;]*? from '(\.[^']+)';/gm,
    );
    const paths = Array.from(imports, ([, path]) => `${join(file, '..', path)}.ts`);
    [...paths, file.replace(/\.ts$/, '.html')].filter(existsSync).forEach((path) => files.add(path));
  }
  return new Set([...files].filter((file) => !file.includes('/model/')));
}

const byLanguage = new Map(languages.map((language) => [language, readTexts(language)]));
const keys = new Set([...byLanguage.values()].flatMap((texts) => [...texts.keys()]));
const groups = new Set([...keys].filter((key) => key.includes('.')).map((key) => key.split('.')[0]));
const mentions = globSync('src/**/*.{ts,html}')
  .filter((file) => !file.endsWith('.spec.ts'))
  .flatMap(mentionsIn);

const problems: string[] = [];

for (const key of keys) {
  const forms = new Map<string, string>();
  for (const [language, texts] of byLanguage) {
    const text = texts.get(key);
    if (text === undefined) {
      problems.push(`${key} is missing in ${language}.json`);
    } else {
      forms.set(language, parameters(text));
    }
  }
  if (new Set(forms.values()).size > 1) {
    const list = Array.from(forms, ([language, names]) => `${language}: ${names || 'none'}`).join('; ');
    problems.push(`${key} has different parameters (${list})`);
  }
}

// French marks stand apart from their word, and must not begin the next line.
for (const [key, text] of byLanguage.get('fr') ?? []) {
  if (/'| [?!:;»]|« /.test(text)) {
    problems.push(`fr.json: ${key} needs ’ for ', and a space that doesn't break beside ? ! : ; « »`);
  }
}

const named = new Set(mentions.map(({ text }) => text));
const prefixes = [...new Set(mentions.filter(({ isPrefix }) => isPrefix).map(({ text }) => text))];
/** The plural form is found through its singular. */
const isUsed = (key: string): boolean =>
  named.has(key) ||
  named.has(key.replace(pluralEnding, '')) ||
  prefixes.some((prefix) => key.startsWith(prefix));

for (const key of keys) {
  if (!isUsed(key)) {
    problems.push(`${key} is used nowhere`);
  }
}

for (const { text, isPrefix, place } of mentions) {
  const isKey = text.includes('.') && groups.has(text.split('.')[0]);
  const exists = keys.has(text) || [...keys].some((key) => key.startsWith(isPrefix ? text : `${text}.`));
  if (isKey && !exists) {
    problems.push(`${place}: there is no text ${text}${isPrefix ? '…' : ''}`);
  }
}

const [, firstGroups = ''] =
  /^const firstTexts = {(.*?)}/ms.exec(readFileSync('src/app/texts.ts', 'utf8')) ?? [];
const firstFiles = filesOfFirstScreen();
for (const { text, place } of mentions) {
  const [group] = text.split('.');
  const isFirst = firstFiles.has(place.replace(/:\d+$/, ''));
  if (isFirst && text.includes('.') && groups.has(group) && !firstGroups.split(/\W+/).includes(group)) {
    problems.push(`${place}: ${text} may be shown before it is there: see firstTexts in src/app/texts.ts`);
  }
}

if (problems.length > 0) {
  console.error(problems.join('\n'));
  console.error(`\n${problems.length} problems with texts`);
  process.exitCode = 1;
}
