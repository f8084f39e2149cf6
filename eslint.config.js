/*
 * Sets the lint rules for the app, its demo fleet and its templates, mostly to keep the first
 * screen small and the parts apart. The list is read from top to bottom, and a file gets the
 * settings of all entries whose patterns match it. General TypeScript rules come first, then those
 * for `src/`, then narrower ones for overlays, streams and the fleet, and last those for HTML. The
 * layering rules `point-down` and `no-cycles` come from the local plugin, which the TypeScript
 * entry registers under the name `imports` and the `src/` entry switches on.
 */
import angular from 'angular-eslint';
import { defineConfig } from 'eslint/config';
import tseslint from 'typescript-eslint';

import { imports } from './tools/lint-imports.js';

export default defineConfig(
  { ignores: ['android/', 'ios/', 'dist/', '.angular/', '.local/', 'playwright-report/', 'test-results/'] },
  { linterOptions: { reportUnusedDisableDirectives: 'error' } },
  {
    files: ['**/*.ts'],
    extends: [tseslint.configs.strict, tseslint.configs.stylistic],
    languageOptions: { parserOptions: { projectService: true } },
    plugins: { imports },
    rules: {
      // A promise that nobody awaits hides its failure: await it, handle it, or say `void` on purpose.
      '@typescript-eslint/no-floating-promises': [
        'error',
        // Node's test runner awaits these itself.
        { allowForKnownSafeCalls: [{ from: 'package', package: 'node:test', name: ['describe', 'it'] }] },
      ],
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_' }],
      // A type that refers to itself cannot be written as a Record.
      '@typescript-eslint/consistent-indexed-object-style': 'off',
      '@typescript-eslint/no-extraneous-class': [
        'error',
        { allowWithDecorator: true, allowStaticOnly: true },
      ],
      '@typescript-eslint/no-invalid-void-type': 'off',
      '@typescript-eslint/no-dynamic-delete': 'off',
    },
  },
  {
    files: ['src/**/*.ts'],
    extends: [angular.configs.tsRecommended],
    processor: angular.processInlineTemplates,
    rules: {
      'imports/point-down': 'error',
      'imports/no-cycles': 'error',
      '@typescript-eslint/no-restricted-imports': [
        'error',
        {
          paths: [
            {
              name: '@ionic/angular',
              allowTypeImports: true,
              message:
                "Import each part from its own entry, or every page loads them all: '@ionic/angular/ion-button'.",
            },
            // What any page takes from a package that the first screen needs too loads with the first screen.
            {
              name: '@angular/common',
              importNames: ['CurrencyPipe', 'DatePipe', 'DecimalPipe', 'PercentPipe'],
              message: 'Their tables would load with the first screen: use dayjs and toLocaleString.',
            },
            {
              name: '@angular/core/rxjs-interop',
              importNames: ['rxResource'],
              message: 'It would load with the first screen: use toSignal.',
            },
            {
              name: '@ionic/angular/modal-controller',
              message: "Use the one of 'src/app/alerts', which need not be there from the launch on.",
            },
          ],
        },
      ],
      '@angular-eslint/no-uncalled-signals': 'error',
      '@angular-eslint/directive-selector': [
        'error',
        { type: 'attribute', prefix: 'app', style: 'camelCase' },
      ],
      '@angular-eslint/component-selector': [
        'error',
        { type: 'element', prefix: ['app', 'tolvex'], style: 'kebab-case' },
      ],
    },
  },
  {
    files: ['src/**/*.ts'],
    ignores: ['src/app/alerts/overlay-controllers.ts', '**/*.spec.ts'],
    rules: {
      'no-restricted-imports': [
        'error',
        {
          patterns: [
            {
              regex: '^@ionic/angular/(?:alert|action-sheet|toast|loading)-controller$',
              message:
                'Alerts, sheets, toasts and loading go through AlertPresenterService, which shows texts of others as plain text.',
            },
          ],
        },
      ],
    },
  },
  {
    files: ['src/**/*.ts'],
    // The phone's own layer may not use `ui/`.
    ignores: ['src/platform/**', 'src/ui/streams.ts'],
    rules: {
      'no-restricted-syntax': [
        'error',
        {
          selector: 'CallExpression[callee.name="firstValueFrom"][arguments.length=1]',
          message: "Use firstValue of 'src/ui/streams': this one is for calls that need a default value.",
        },
      ],
    },
  },
  {
    files: ['fleet/**/*.ts'],
    rules: {
      'no-restricted-imports': [
        'error',
        {
          patterns: [
            {
              regex: '/src/',
              message:
                'The demo fleet reads the protocol by itself, or it would share the mistakes of the app.',
            },
          ],
        },
      ],
    },
  },
  {
    files: ['**/*.html'],
    extends: [angular.configs.templateRecommended, angular.configs.templateAccessibility],
  },
);
