/*
 * Feeds mask() with secrets in records, frames, JSON, addresses and errors, and checks that none
 * shows. The other tests guard the opposite: harmless values, the text around a secret and the
 * value passed in stay as they are.
 */
import { mask } from './mask';

/**
 * The backslash and quotes get escaped in JSON; a pattern that stopped at the first quote would
 * leave "quoted" showing.
 */
const secret = 'S3cr\\et "quoted"';

describe('mask', () => {
  it.each([
    ['a record', { user: [{ currentPassword: secret, loginID: '07' }] }],
    ['a list of card numbers', { cardDetails: { cardNumber: [secret, secret] } }],
    ['a frame', `A1=J${JSON.stringify({ CCN: [secret, ' '], PM: 'CCARD' })}`],
    ['a frame cut off', `=SON${JSON.stringify({ PW: secret })}`.slice(0, -4)],
    ['JSON', JSON.stringify({ accessKeys: [{ key: secret }, { key: secret }], verifyCode: 1234 }, null, 2)],
    ['JSON in JSON', JSON.stringify({ body: JSON.stringify({ clientSecret: secret }) })],
    ['an address', 'https://fleet.example/login?jwt=S3cr%20et&pda=true'],
    ['the address of a password reset', '/new/forgotten-password/reset-password/07700%20900123/1234'],
    ['the address of a classic password reset', "No route for '/password/reset/07700900123/1234'"],
    ['an error', new Error('Post failed: {"newPassword":"S3cret"}')],
    ['a token by its look', { Bearer: 'Bearer eyJhbGciOi.eyJzdWIi.S3cret-_' }],
  ])('hides the secrets in %s', (_, value) => {
    const shown = JSON.stringify(mask(value));
    expect(shown).toContain('***');
    expect(shown).not.toMatch(/S3cr|quoted|1234/);
  });

  it('shows everything else', () => {
    // Names must match to their end, so sumupAuthTokenExpiry passes; an empty text, null or a flag
    // passes under a secret name too.
    const harmless = {
      accNo: '33',
      sumupAuthTokenExpiry: 7,
      chipAndPin: ['Fare'],
      countryCode: 'GBR',
      postcode: 'AB1 2CD',
      isRememberingPwd: true,
      jwt: '',
      frame: '=J{"JN":7,"UID":"7","JWT":null,"NB":"password: ask the \\"porter\\""}',
    };
    expect(mask(harmless)).toEqual(harmless);
  });

  it('keeps the text around a secret', () => {
    // The JWT ends in an escaped backslash, so the next quote closes it and PW is matched by
    // itself.
    expect(mask('A1=SON{"REG":"AB12","JWT":"a\\\\","PW":"b","OS":"ios"}')).toBe(
      'A1=SON{"REG":"AB12","JWT":"***","PW":"***","OS":"ios"}',
    );
  });

  it('copies records that hold each other, and leaves them as they are', () => {
    const stop = { name: 'Station', job: {} };
    const job = { stops: [stop, stop], password: secret };
    stop.job = job;
    // While job is being copied it stands as '(itself)'; the second stop reuses the first one's
    // finished copy.
    const shown = { name: 'Station', job: '(itself)' };
    expect(mask(job)).toEqual({ stops: [shown, shown], password: '***' });
    expect(job.password).toBe(secret);
  });
});
