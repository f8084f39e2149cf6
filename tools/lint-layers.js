import { dirname, join, relative } from 'node:path';

/**
 * Which way imports point inside `src/`: a file may use its own layer and the lower ones. The first pattern
 * that fits a file's path names its layer.
 */
const layers = [
  { layer: 0, name: 'the build itself', files: /^\.\.\// },
  { layer: 1, name: 'the phone, logging, texts', files: /^(platform|logging|assets)\// },
  { layer: 2, name: 'widgets, clients, socket', files: /^(ui|backoffice|dispatch\/(messages|socket))\// },
  { layer: 3, name: 'records and pure functions', files: /^[^/]+\/model\// },
  { layer: 4, name: "the app's core services", files: /^app\/[^/]+\// },
  { layer: 6, name: 'the frame around the app', files: /^(app\/)?[^/]+$/ },
  { layer: 5, name: 'features', files: /./ },
];

const sourceRoot = join(import.meta.dirname, '..', 'src');
const layerOf = (file) =>
  layers.find(({ files }) => files.test(relative(sourceRoot, file).replaceAll('\\', '/')));

/** Refuses imports that point up through the layers of ARCHITECTURE.md. */
export const importsPointDown = {
  meta: {
    type: 'problem',
    messages: {
      upward:
        'Layer {{from}} ({{fromName}}) may not import from layer {{to}} ({{toName}}): see "Layers" in ARCHITECTURE.md.',
    },
  },
  create(context) {
    const own = layerOf(context.filename);
    const check = ({ source }) => {
      if (typeof source?.value !== 'string' || !source.value.startsWith('.')) {
        return;
      }
      const target = layerOf(join(dirname(context.filename), source.value));
      if (target.layer > own.layer) {
        const data = { from: own.layer, fromName: own.name, to: target.layer, toName: target.name };
        context.report({ node: source, messageId: 'upward', data });
      }
    };
    return {
      ImportDeclaration: check,
      ExportNamedDeclaration: check,
      ExportAllDeclaration: check,
      ImportExpression: check,
    };
  },
};
