import { lastValueFrom, of, throwError, toArray } from 'rxjs';

import { ErrorType, HandledError, UnhandledError } from './errors';
import { mapHandledError } from './map-handled-error';

describe('mapHandledError', () => {
  const run = (request: Parameters<ReturnType<typeof mapHandledError>>[0]) =>
    lastValueFrom(request.pipe(mapHandledError(), toArray()));

  it('gives one empty value for a success', async () => {
    expect(await run(of({ jwt: 'x' }))).toEqual([undefined]);
  });

  it('gives a refusal as a value that reads as its text', async () => {
    const [indication] = await run(throwError(() => new HandledError(44, of('Password is not valid'))));

    expect(`${indication}`).toBe('Password is not valid');
    expect(indication).toMatchObject({ code: 44, name: '44', errorType: ErrorType.HANDLED });
  });

  it.each([new UnhandledError({ status: 500 }, of('Something went wrong')), new Error('broken'), undefined])(
    'lets any other failure through (%o)',
    async (failure) => {
      await expect(run(throwError(() => failure))).rejects.toBe(failure);
    },
  );
});
