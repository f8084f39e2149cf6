import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto';
import { isFields } from '../values.ts';

/** What a session token says. */
export interface Claims {
  readonly driverUserID: number;
  readonly fleetID?: number;
}

/** Signs and checks session tokens; a token of another process is no good here. */
export class Tokens {
  private readonly key = randomBytes(32);

  issue(claims: Claims, lifetimeSeconds: number): string {
    const now = Math.floor(Date.now() / 1000);
    const header = encode({ alg: 'HS256', typ: 'JWT' });
    const payload = encode({
      ...claims,
      iat: now,
      exp: now + lifetimeSeconds,
      jti: randomBytes(6).toString('hex'),
    });
    return `${header}.${payload}.${this.sign(`${header}.${payload}`)}`;
  }

  /** The claims of a token that this fleet issued and that has not expired. */
  read(token: unknown): Claims | undefined {
    const [header = '', payload = '', signature = ''] = typeof token === 'string' ? token.split('.') : [];
    const expected = Buffer.from(this.sign(`${header}.${payload}`));
    const given = Buffer.from(signature);
    if (given.length !== expected.length || !timingSafeEqual(given, expected)) {
      return undefined;
    }
    const claims: unknown = JSON.parse(Buffer.from(payload, 'base64url').toString());
    const valid = isFields(claims) && Number(claims['exp']) * 1000 > Date.now();
    return valid ? (claims as unknown as Claims) : undefined;
  }

  private sign(text: string): string {
    return createHmac('sha256', this.key).update(text).digest('base64url');
  }
}

function encode(part: object): string {
  return Buffer.from(JSON.stringify(part)).toString('base64url');
}
