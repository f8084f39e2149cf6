import { createHmac, timingSafeEqual } from 'node:crypto';

/** The secret that the demo build shares with this service; a real one comes with the deployment. */
const sharedSecret = 'ZGVtby1sb2dnaW5nLXNlY3JldC1mb3ItbG9jYWwtdXNlLW9ubHktMDAwMQ==';

/** Whether a log record was signed, byte for byte as it came, by somebody who knows the secret. */
export function isSigned(record: string, signature: string | undefined): boolean {
  // The key is the decoded secret read as text, each byte one character.
  const key = Buffer.from(Buffer.from(sharedSecret, 'base64').toString('latin1'), 'utf8');
  const expected = Buffer.from(createHmac('sha256', key).update(record, 'utf8').digest('base64'));
  const given = Buffer.from(signature ?? '');
  return given.length === expected.length && timingSafeEqual(given, expected);
}
