import { Observable } from 'rxjs';

import { firstValue } from '../ui/streams';
import { ErrorType, HandledError, NoFleetError, UnhandledError } from './errors';
import { DriverManagementErrorHandling } from './driver-management-result';
import { DriverManagementService, DriverManagementVerb } from './driver-management.service';
import { ApiOptionsProvider } from './http-api.service';
import { backOfficeTestBed } from './testing/back-office-test-bed';

describe('HttpApiService', () => {
  const url = 'https://fleet.example/service?driverlogin';

  const setUp = (options?: ApiOptionsProvider) => {
    const { client, http } = backOfficeTestBed(
      DriverManagementService,
      DriverManagementErrorHandling,
      options,
    );
    return { http, login: client.post(DriverManagementVerb.LOGIN, { loginID: '07700900123' }) };
  };
  const failureOf = (request: Observable<unknown>) =>
    firstValue(request).then(
      () => Promise.reject(new Error('The request was accepted')),
      (failure: HandledError | UnhandledError) => failure,
    );
  const textOf = (failure: HandledError | UnhandledError) => firstValue(failure.translatableMessage);

  it.each([
    { reply: { jwt: 'x' }, value: { jwt: 'x' } },
    { reply: { error: 0, jwt: 'x' }, value: { jwt: 'x' } },
    { reply: { errorCode: 0, jwt: 'x' }, value: { errorCode: 0, jwt: 'x' } },
  ])('accepts $reply', async ({ reply, value }) => {
    const { http, login } = setUp();
    const accepted = firstValue(login);
    http.expectOne(url).flush(reply);

    expect(await accepted).toEqual(value);
  });

  it.each([
    { reply: { errorCode: 45, error: 'x' }, code: 45, text: 'Selected fleet is not recognized' },
    { reply: { errorCode: 0, error: 44 }, code: 44, text: 'Password is not valid' },
    { reply: { error: '46' }, code: 46, text: 'You do not appear to be registered with this fleet' },
    { reply: { error: 'Closed for today' }, code: 'Closed for today', text: 'Closed for today' },
    { reply: { error: 'INVALID_PASSWORD' }, code: 'INVALID_PASSWORD', text: 'Password is not valid' },
    { reply: { error: 999 }, code: 999, text: 'Something went wrong' },
    {
      reply: { error: 81 },
      code: 81,
      text: "Your password is invalid. You'll need to reset your password via the Northern Cars Driver App",
    },
    {
      reply: { error: 73 },
      code: 73,
      text: "The last SMS confirmation code sent to your phone number is still valid. If it hasn't arrived yet, please wait",
    },
  ])('words the refusal $reply', async ({ reply, code, text }) => {
    const { http, login } = setUp();
    const failure = failureOf(login);
    http.expectOne(url).flush(reply);

    expect(await failure).toMatchObject({ errorType: ErrorType.HANDLED, code, name: String(code) });
    expect(await textOf(await failure)).toBe(text);
  });

  it.each([{ error: null }, { error: false }, null, 7, 'text'])(
    'reports the malformed reply %j as a failure without a code',
    async (reply) => {
      const { http, login } = setUp();
      const failure = failureOf(login);
      http.expectOne(url).flush(reply);

      expect((await failure).errorType).toBe(ErrorType.UNHANDLED);
      expect(await textOf(await failure)).toBe('Something went wrong');
    },
  );

  it('keeps the status of an HTTP error', async () => {
    const { http, login } = setUp();
    const failure = failureOf(login);
    http.expectOne(url).flush({ reason: 'down' }, { status: 500, statusText: 'Server Error' });

    expect(await failure).toMatchObject({
      errorType: ErrorType.UNHANDLED,
      name: 'HttpErrorResponse',
      status: 500,
      error: { reason: 'down' },
    });
  });

  it('gives up on a server that does not answer', async () => {
    vi.useFakeTimers();
    const { http, login } = setUp();
    const failure = failureOf(login);
    const request = http.expectOne(url);
    vi.advanceTimersByTime(59_999);
    expect(request.cancelled).toBe(false);
    vi.advanceTimersByTime(1);

    expect(request.cancelled).toBe(true);
    expect(await failure).toMatchObject({ errorType: ErrorType.UNHANDLED, name: 'TimeoutError' });
  });

  it('sends nothing while there is no fleet to ask', async () => {
    const { http, login } = setUp({
      get apiUrl(): string {
        throw new NoFleetError();
      },
      jwt: 'token',
    });

    expect(await failureOf(login)).toMatchObject({ errorType: ErrorType.UNHANDLED, name: 'NoFleetError' });
    http.verify();
  });

  it('reads address and token anew for every request', () => {
    const options = { apiUrl: 'https://fleet.example/service?', jwt: 'first' as string | null };
    const { http, login } = setUp(options);
    login.subscribe({ error: () => undefined });
    expect(http.expectOne(url).request.headers.get('Authorization')).toBe('bearer first');

    options.apiUrl = 'https://other.example/service?';
    options.jwt = null;
    login.subscribe({ error: () => undefined });
    expect(http.expectOne('https://other.example/service?driverlogin').request.headers.keys()).toEqual([]);
  });
});
