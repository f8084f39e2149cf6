import { inject, Injectable } from '@angular/core';
import { map, Observable, Subject } from 'rxjs';

import { DriverPortalCapabilitiesService } from '../app/backoffice/driver-portal-capabilities.service';
import { AppStateService } from '../app/state/app-state.service';
import { DriverPortalService, DriverPortalVerb } from '../backoffice/driver-portal.service';
import { ECommerceService } from '../backoffice/e-commerce.service';
import { HandledError, NoFleetError, UnhandledError } from '../backoffice/errors';
import type { CardDetails } from '../backoffice/model/card-details';
import { CardType } from '../backoffice/model/card-details';
import type { DriverCapabilities, FinancialRecord } from '../backoffice/model/driver-portal';
import { ECommerceCharge, ECommerceChargeType } from '../backoffice/model/e-commerce-charge';
import { firstValue } from '../ui/streams';

export interface ChargeRequestResult {
  /** Null when the request failed. */
  readonly resolveChargeResponse: ECommerceCharge | null;
  /** The failure in the driver's language. */
  readonly errorText: string;
  readonly failure?: unknown;
}

/** The driver's account with the fleet, and the card payments that settle it. */
@Injectable({ providedIn: 'root' })
export class FinancialService {
  private readonly portal = inject(DriverPortalService);
  private readonly eCommerce = inject(ECommerceService);
  private readonly capabilities = inject(DriverPortalCapabilitiesService).capabilities;
  private readonly appState = inject(AppStateService);

  /** A card that was just entered, on its way to the payment that asked for it. */
  card?: CardDetails;
  /** Where the bank asks the card holder. */
  url = '';
  /** The driver has closed the bank's dialog. */
  readonly cc3dsecurePopupDismissed = new Subject<boolean>();

  /** Each subscription asks anew. */
  getFinancial(): Observable<FinancialRecord> {
    return this.portal.post<FinancialRecord>(DriverPortalVerb.FINANCIAL, { pda: true });
  }

  /** The publishable key of the card processor; null when the driver cannot pay by card. */
  get stripeKey(): Promise<string | null> {
    return this.capability('stripeKey');
  }

  /** Names the driver to the e-commerce service. */
  get driverID(): Promise<number | string | null> {
    return this.capability('driverID');
  }

  /** The amount is in minor units. Fails only while nothing has been sent. */
  async createCharge(
    card: CardDetails,
    amount: number,
    uuid: string = crypto.randomUUID(),
  ): Promise<ChargeRequestResult> {
    const jwt = this.token;
    const driver = await this.driverID;
    if (jwt !== this.token) {
      throw new Error("The driver has logged out, and the id is the next one's");
    }
    return settled(
      this.eCommerce.charge(jwt, {
        uuid,
        card: {
          pan: card.pan,
          expiry: `${this.padMonthYear(card.expiryMonth)}/${this.padMonthYear(card.expiryYear)}`,
          token: card.cc3DSecureID,
          type: CardType.DEFAULT,
        },
        amount,
        type: ECommerceChargeType.CHARGE,
        three_ds: true,
        returnUrl: this.constructCCCallbackURL(uuid),
        reuse: card.remember,
        driver: driver ?? undefined,
      }),
    );
  }

  async resolveCharge(uuid: string, payConf: string, charge = 0): Promise<ChargeRequestResult> {
    return settled(this.eCommerce.resolveCharge(this.token, uuid, charge, payConf));
  }

  constructCCCallbackURL(uuid: string): string {
    return `${location.origin}/assets/redirect/ccRedirect.html?chargeUUID=${uuid}`;
  }

  padMonthYear(value: number, width = 2): string {
    return String(value).padStart(width, '0');
  }

  private get token(): string {
    const jwt = this.appState.session.value?.jwt;
    if (!jwt) {
      throw new NoFleetError();
    }
    return jwt;
  }

  private capability<Name extends keyof DriverCapabilities>(
    name: Name,
  ): Promise<NonNullable<DriverCapabilities[Name]> | null> {
    return firstValue(this.capabilities.pipe(map((capabilities) => capabilities?.[name] ?? null)));
  }
}

async function settled(request: Observable<ECommerceCharge>): Promise<ChargeRequestResult> {
  try {
    return { resolveChargeResponse: await firstValue(request), errorText: '' };
  } catch (failure) {
    const errorText =
      failure instanceof HandledError || failure instanceof UnhandledError
        ? await firstValue(failure.translatableMessage)
        : '';
    return { resolveChargeResponse: null, errorText, failure };
  }
}
