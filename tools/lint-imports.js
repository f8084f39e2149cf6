import { existsSync, readFileSync } from 'node:fs';
import { dirname, join, relative } from 'node:path';

/** Lint rules for how the files in `src/` import each other. */

const sourceRoot = join(import.meta.dirname, '..', 'src');
const short = (file) => relative(sourceRoot, file).replaceAll('\\', '/');

/** Calls back for everything that a file imports from another of the project, whichever way it does. */
function eachImport(context, check) {
  const visit = ({ source, importKind, exportKind }) => {
    if (typeof source?.value === 'string' && source.value.startsWith('.')) {
      const target = join(dirname(context.filename), source.value);
      check(source, target, importKind === 'type' || exportKind === 'type');
    }
  };
  return {
    ImportDeclaration: visit,
    ExportNamedDeclaration: visit,
    ExportAllDeclaration: visit,
    ImportExpression: visit,
  };
}

/** A file may use its own layer and the lower ones. The first pattern that fits its path names its layer. */
const layers = [
  { layer: 0, name: 'data', files: /^(\.\.|assets)\// },
  { layer: 1, name: 'the phone and logging', files: /^(platform|logging)\// },
  { layer: 2, name: 'widgets, clients, socket', files: /^(ui|backoffice|dispatch\/(messages|socket))\// },
  { layer: 3, name: 'records and pure functions', files: /^[^/]+\/model\// },
  { layer: 4, name: "the app's core services", files: /^app\/[^/]+\// },
  { layer: 6, name: 'the frame around the app', files: /^(app\/)?[^/]+$/ },
  { layer: 5, name: 'features', files: /./ },
];
const layerOf = (file) => layers.find(({ files }) => files.test(short(file)));

const pointDown = {
  meta: {
    type: 'problem',
    messages: {
      upward:
        'Layer {{from}} ({{fromName}}) may not import from layer {{to}} ({{toName}}): see "Layers" in ARCHITECTURE.md.',
    },
  },
  create(context) {
    const own = layerOf(context.filename);
    return eachImport(context, (node, file) => {
      const target = layerOf(file);
      if (target.layer > own.layer) {
        const data = { from: own.layer, fromName: own.name, to: target.layer, toName: target.name };
        context.report({ node, messageId: 'upward', data });
      }
    });
  },
};

/** What each file imports. Types don't count: nothing is left of them in the running app. */
const known = new Map();
let knownSince = 0;

function importsOf(file) {
  if (!known.has(file)) {
    const text = existsSync(`${file}.ts`) ? readFileSync(`${file}.ts`, 'utf8') : '';
    const imports = text.matchAll(
      /^(?:import|export)(?! type\b)[^;]*?'(\.[^']+)';|\bimport\('(\.[^']+)'\)/gm,
    );
    known.set(
      file,
      Array.from(imports, ([, fixed, lazy]) => join(dirname(file), fixed ?? lazy)),
    );
  }
  return known.get(file);
}

/** The shortest way along imports from one file to another. */
function wayBetween(from, to) {
  const cameFrom = new Map([[from, undefined]]);
  for (const file of cameFrom.keys()) {
    if (file === to) {
      const way = [];
      for (let step = file; step; step = cameFrom.get(step)) {
        way.unshift(step);
      }
      return way;
    }
    for (const next of importsOf(file)) {
      if (!cameFrom.has(next)) {
        cameFrom.set(next, file);
      }
    }
  }
  return undefined;
}

/**
 * Files never import each other in a circle. Folders of features still do, as the services of a shift need one another:
 * this rule leaves them alone.
 */
const noCycles = {
  meta: { type: 'problem', messages: { cycle: 'These files import each other in a circle: {{way}}.' } },
  create(context) {
    // An editor keeps this module loaded while files change.
    if (Date.now() - knownSince > 10_000) {
      known.clear();
      knownSince = Date.now();
    }
    const own = context.filename.replace(/\.ts$/, '');
    return eachImport(context, (node, file, isType) => {
      const way = isType ? undefined : wayBetween(file, own);
      if (way) {
        context.report({ node, messageId: 'cycle', data: { way: [own, ...way].map(short).join(' → ') } });
      }
    });
  },
};

export const imports = { rules: { 'point-down': pointDown, 'no-cycles': noCycles } };
