/** Stands in logs where a secret stood. */
export const MASK = '***';

/** Short keys of the dispatch protocol whose values no log may hold. */
const secretKeys = new Set([
  ...['JWT', 'PW', 'CCN', 'CVV', 'SUAT', 'EP', 'TEP', 'CPP', 'SUSC', 'SUAK', 'SURT', 'SUID', 'DPJWT'],
  ...['BNGMPK', 'GGLMPK', 'ECCVV', 'ECKHS', 'EC3DT'],
]);

/** Long names of the same things in the app's own records and in back-office requests. */
const secretName =
  /passw(or)?d|secret|jwt|token|affiliateKey|mapsKey|apiKey|cardNumber|^ccNo$|cvv|cvc|clientId$|engineerPin|resetCode|authorization/i;

const secretInText = new RegExp(
  `("(?:${[...secretKeys].join('|')}|[^"]*(?:${secretName.source})[^"]*)"\\s*:\\s*)("(?:[^"\\\\]|\\\\.)*"?|\\[[^\\]]*\\]?|[^,}\\]]+)`,
  'gi',
);

/**
 * Gives what a log may show of a value: records and messages with their secrets masked, however deep they lie,
 * and texts with the secrets of any frame or JSON in them masked. The value itself stays as it is.
 */
export function mask(value: unknown): unknown {
  return masked(value, new Set());
}

function masked(value: unknown, parents: Set<object>): unknown {
  if (typeof value === 'string') {
    return value.includes('"') ? value.replace(secretInText, `$1"${MASK}"`) : value;
  }
  if (typeof value !== 'object' || value === null || value instanceof Date) {
    return value;
  }
  if (parents.has(value)) {
    return '(itself)';
  }
  parents.add(value);
  const copy = Array.isArray(value)
    ? value.map((item) => masked(item, parents))
    : value instanceof Error
      ? `${value.name}: ${String(masked(value.message, parents))}`
      : Object.fromEntries(
          Object.entries(value).map(([key, item]) => [
            key,
            (secretKeys.has(key) || secretName.test(key)) && item != null ? MASK : masked(item, parents),
          ]),
        );
  parents.delete(value);
  return copy;
}
