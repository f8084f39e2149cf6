/*
 * Checks that the key follows each language's plural rules, and that a missing language and count
 * give the plural.
 */
import { pluralKey } from './plural.pipe';

it.each([
  ['en', 0, 'jobs_plural'],
  ['en', 1, 'jobs'],
  ['en', 2, 'jobs_plural'],
  ['de', 0, 'jobs_plural'],
  ['fr', 0, 'jobs'],
  ['fr', 2, 'jobs_plural'],
  [null, undefined, 'jobs_plural'],
])('knows the rules of the language: %s, %s', (language, count, key) => {
  expect(pluralKey('jobs', count, language)).toBe(key);
});
