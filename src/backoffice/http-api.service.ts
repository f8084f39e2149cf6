import { HttpClient } from '@angular/common/http';
import { inject, InjectionToken, ProviderToken } from '@angular/core';
import { catchError, defer, map, Observable, timeout } from 'rxjs';

import { ErrorHandling } from './error-handling';

/** Where a service answers and with which token. Both are read anew for every request. */
export abstract class ApiOptionsProvider {
  /** The service's address, to which the verb is appended; throws `NoFleetError` while there is no fleet to ask. */
  abstract readonly apiUrl: string;
  /** The session's token; without one the request goes out without authorisation. */
  abstract readonly jwt: string | null;
}

type ApiName = 'addressSearch' | 'chat' | 'driverManagement' | 'driverPortal' | 'eCommerce' | 'reportWeb';

/** The app tells where each service answers. */
export const BACK_OFFICE = new InjectionToken<Readonly<Record<ApiName, ProviderToken<ApiOptionsProvider>>>>(
  'BACK_OFFICE',
);

/** Makes the client of a service, which so comes with whoever first needs it. */
export function createClient<Client extends HttpApiService>(
  client: new (http: HttpClient, options: ApiOptionsProvider, errors: ErrorHandling) => Client,
  api: ApiName,
  errors: ProviderToken<ErrorHandling>,
): Client {
  return new client(inject(HttpClient), inject(inject(BACK_OFFICE)[api]), inject(errors));
}

export interface RequestOptions<Reply> {
  /** A whole address, in place of the service's own and the path. */
  readonly overrideUrl?: string;
  /** A token, in place of the session's. */
  readonly overrideJwt?: string | null;
  /** Each may refuse a reply that carries no result code, by giving an error. */
  readonly validators?: readonly ((reply: Reply) => Error | undefined)[];
}

/** What every client of a back-office service builds on: it posts a verb and tells an answer from a refusal. */
export abstract class HttpApiService {
  /** How long an answer may take, in milliseconds. */
  protected readonly timeout: number = 60_000;

  constructor(
    private readonly http: HttpClient,
    protected readonly options: ApiOptionsProvider,
    /** Words the failures; a client without it passes them on as they come. */
    private readonly errorHandling?: ErrorHandling,
  ) {}

  /** Each subscription posts anew, with the address and the token of that moment. */
  protected sendPostRequest<Reply>(
    path: string,
    body: object,
    { overrideUrl, overrideJwt, validators = [] }: RequestOptions<Reply> = {},
  ): Observable<Reply> {
    return defer(() => {
      const url = overrideUrl ?? this.options.apiUrl + path;
      const jwt = overrideJwt || this.options.jwt;
      return this.http.post(url, body, { headers: jwt ? { Authorization: `bearer ${jwt}` } : {} });
    }).pipe(
      timeout(this.timeout),
      map((answer) => {
        const reply = acceptedReply(answer) as Reply;
        for (const validate of validators) {
          const refusal = validate(reply);
          if (refusal) {
            throw refusal;
          }
        }
        return reply;
      }),
      catchError((failure: unknown) => {
        throw this.errorHandling ? this.errorHandling.mapError(failure) : failure;
      }),
    );
  }
}

/**
 * The reply of a service that did what it was asked, or its result code thrown. `errorCode` goes first: a service
 * that gives it may use `error` for a text of its own.
 */
function acceptedReply(answer: unknown): unknown {
  if (typeof answer !== 'object' || answer === null) {
    throw new TypeError('The reply is not a record');
  }
  const reply = answer as { errorCode?: unknown; error?: unknown };
  if (reply.errorCode) {
    throw resultCode(reply.errorCode);
  }
  if ('error' in reply) {
    if (reply.error !== 0) {
      throw resultCode(reply.error);
    }
    delete reply.error;
  }
  return reply;
}

/** Some services write their numbers as text. */
function resultCode(code: unknown): unknown {
  return typeof code === 'string' ? Number(code) || code : code;
}
