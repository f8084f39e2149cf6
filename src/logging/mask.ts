/** Stands in logs where a secret stood. */
export const MASK = '***';

/** What a secret is called. An ending is enough for some, as in "currentPassword". */
const secretNames = [
  // The dispatch protocol's short keys
  'JWT|PW|CCN|CVV|SUAT|EP|TEP|CPP|SUSC|SUAK|SURT|SUID|DPJWT|BNGMPK|GGLMPK|ECCVV|ECKHS|EC3DT',
  // The same things, and those of the back office, in the app's records and in requests
  'pan|ccNo|clientId|sumupClient|cc3DSecureID|authorization',
  '\\w*(?:password|passwrd|pwd|secret|jwt|token|engineerPin|cardNumber|cvv|cvc|khash)',
  '\\w*(?:affiliate|api|maps|search|session|access)Keys?',
  '\\w*(?:verify|verification|confirmation|reset|invite|lockdown)Code',
].join('|');

const secretName = new RegExp(`^(?:${secretNames})$`, 'i');

const textValue = String.raw`\\*"(?:[^"\\]|\\.)*"?`;
const listValue = String.raw`\[(?:${textValue}|\[(?:${textValue}|[^"\]])*\]?|[^"[\]])*\]?`;
const objectValue = String.raw`\{(?:${textValue}|[^"}])*\}?`;

/**
 * A named secret in JSON, whole or cut off. An empty text, null or a flag gives nothing away and can stay. Where
 * the JSON stands in a text of other JSON, its quotes are escaped, and all that follows in that text goes too.
 */
const secretInJson = new RegExp(
  String.raw`("(?:${secretNames})\\*"\s*:\s*)(?!""|null|true|false)(?:${textValue}|${listValue}|${objectValue}|[^\s,}\]]+)`,
  'gi',
);

/** A named secret in an address; "sig" is what opens a file in the fleet's storage. */
const secretInAddress = new RegExp(String.raw`([?&](?:sig|${secretNames})=)[^&#\s"]+`, 'gi');

/** The pages of a forgotten password get the phone number, and the code that opens the account, in their address. */
const resetInAddress = /((?:reset-password|verify-code|password\/reset|password\/verify)\/)[^\s?#"']+/g;

/** A session token is known by its look, wherever it stands. */
const sessionToken = /\beyJ[\w-]+\.[\w-]+(?:\.[\w-]*)?/g;

/**
 * Gives what a log may show of a value: records and messages with their secrets masked, however deep they lie,
 * and texts with the secrets of any frame, JSON or address in them masked. The value itself stays as it is.
 */
export function mask(value: unknown): unknown {
  return masked(value, new Map());
}

/** `known` has the copy of each object seen so far; an object that is being copied stands for itself. */
function masked(value: unknown, known: Map<object, unknown>): unknown {
  if (typeof value === 'string') {
    return maskText(value);
  }
  if (typeof value !== 'object' || value === null || value instanceof Date || ArrayBuffer.isView(value)) {
    return value;
  }
  if (known.has(value)) {
    return known.get(value);
  }
  known.set(value, '(itself)');
  const copy = copyOf(value, known);
  known.set(value, copy);
  return copy;
}

function copyOf(value: object, known: Map<object, unknown>): unknown {
  if (Array.isArray(value)) {
    return value.map((item) => masked(item, known));
  }
  if (value instanceof Error) {
    return maskText(value.stack?.includes(value.message) ? value.stack : `${value.name}: ${value.message}`);
  }
  if ('toJSON' in value && typeof value.toJSON === 'function') {
    return masked(value.toJSON(), known);
  }
  return Object.fromEntries(
    Object.entries(value).map(([name, item]) => [
      name,
      isTelling(item) && secretName.test(name) ? MASK : masked(item, known),
    ]),
  );
}

/** Whether a secret's value gives anything away: a flag, or that there is none, doesn't. */
function isTelling(value: unknown): boolean {
  return value != null && value !== '' && typeof value !== 'boolean';
}

function maskText(text: string): string {
  let safe = text;
  if (safe.includes('"')) {
    safe = safe.replace(secretInJson, `$1"${MASK}"`);
  }
  if (safe.includes('?')) {
    safe = safe.replace(secretInAddress, `$1${MASK}`);
  }
  if (safe.includes('password/')) {
    safe = safe.replace(resetInAddress, `$1${MASK}`);
  }
  return safe.includes('eyJ') ? safe.replace(sessionToken, MASK) : safe;
}
