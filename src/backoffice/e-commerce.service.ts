import { Injectable } from '@angular/core';
import { map, Observable } from 'rxjs';

import { accessRefusal } from './access-refusal';
import { ErrorHandling } from './error-handling';
import { createClient, HttpApiService } from './http-api.service';
import { ECommerceCard, ECommerceCharge, ECommerceChargeType } from './model/e-commerce-charge';

export enum ECommerceResult {
  cSuccess = 0,
  cInternalError = 1,
  cDatabaseError = 2,
  cInvalidVerb = 3,
  cInvalidJsonType = 4,
  cUnknownCharge = 5,
  cUnknownCreditCard = 6,
  cCardExpired = 7,
}

@Injectable({ providedIn: 'root' })
export class ECommerceErrorHandling extends ErrorHandling {
  protected readonly prefix = 'error.ecommerce.';
  protected readonly codes = ECommerceResult;
}

export interface ChargeRequest {
  readonly uuid: string;
  readonly card: ECommerceCard;
  readonly amount: number;
  readonly type: ECommerceChargeType;
  /** Ask for 3-D Secure. */
  readonly three_ds: boolean;
  /** Keep the card for later charges. */
  readonly reuse: boolean;
  /** Where the bank sends the card holder back to. */
  readonly returnUrl?: string;
  readonly desc?: string;
  readonly job?: number | null;
  readonly accuser?: number | null;
  readonly driver?: number | string | null;
  readonly dct?: number | null;
}

/** Through this the driver pays the fleet by card. The caller brings the token of the session that pays. */
@Injectable({
  providedIn: 'root',
  useFactory: () => createClient(ECommerceService, 'eCommerce', ECommerceErrorHandling),
})
export class ECommerceService extends HttpApiService {
  /** The bank answers within the request. */
  protected override readonly timeout = 180_000;

  charge(jwt: string | null, request: ChargeRequest): Observable<ECommerceCharge> {
    const { pan, expiry, token, type } = request.card;
    return this.postRequest(jwt, 'charge', {
      version: '1.0',
      uuid: request.uuid,
      card: { pan, expiry, token, type },
      amount: request.amount,
      type: request.type,
      desc: request.desc || undefined,
      three_ds: request.three_ds,
      returnUrl: request.returnUrl || undefined,
      reuse: request.reuse,
      job: unlessZero(request.job),
      accuser: unlessZero(request.accuser),
      driver: unlessZero(request.driver),
      dct: unlessZero(request.dct),
    });
  }

  /** What became of a charge, named by its uuid or by its number, once the card holder is back from the bank. */
  resolveCharge(jwt: string | null, uuid = '', charge = 0, payConf = ''): Observable<ECommerceCharge> {
    return this.postRequest(jwt, 'resolvecharge', {
      version: '1.0',
      uuid: uuid && charge === 0 ? uuid : undefined,
      charge: charge !== 0 && !uuid ? charge : undefined,
      payConf: payConf || undefined,
    });
  }

  private postRequest(jwt: string | null, verb: string, body: object): Observable<ECommerceCharge> {
    return this.sendPostRequest<Partial<ECommerceCharge>>(verb, body, {
      overrideJwt: jwt,
      validators: [accessRefusal],
    }).pipe(map((reply) => ECommerceCharge.from(reply)));
  }
}

/** The service reads null as "none", which is not the same to it as no word on it. */
function unlessZero<T>(id: T): T | undefined {
  return id === 0 ? undefined : id;
}
