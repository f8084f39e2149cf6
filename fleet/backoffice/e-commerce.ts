import { Refusal } from '../refusal.ts';
import { asNumber, asText, isFields, type Fields } from '../values.ts';
import type { World } from '../world.ts';
import { ledgerEntry } from './portal-accounts.ts';
import { codeAlone, type Service, type Session } from './service.ts';

const ChargeResult = { unknownVerb: 3, badRequest: 4, unknownCharge: 5, cardExpired: 7 } as const;

interface Charge {
  readonly session: Session;
  readonly returnUrl: string;
  /** What the app is told. */
  readonly record: Fields;
}

/** Card payments to the fleet, with a bank that asks the card holder. */
export class Bank {
  private readonly charges = new Map<string, Charge>();
  private readonly world: World;

  constructor(world: World) {
    this.world = world;
  }

  /**
   * A card that ends in 0002 is declined, one in 0069 has expired and one in 0036 is charged without a word of
   * its bank; the others ask the card holder when the app wants them to.
   */
  readonly service: Service = {
    needsFleet: true,
    unknownVerb: new Refusal(ChargeResult.unknownVerb),
    badRequest: new Refusal(ChargeResult.badRequest),
    noSession: { access: true },
    results: codeAlone,
    verbs: {
      charge: ({ body, origin }, session) => {
        const card = isFields(body['card']) ? body['card'] : {};
        const amount = asNumber(body['amount']) ?? 0;
        const uuid = asText(body['uuid']);
        if (uuid === '' || amount <= 0) {
          throw new Refusal(ChargeResult.badRequest);
        }
        if (asText(card['pan']).endsWith('0069')) {
          throw new Refusal(ChargeResult.cardExpired);
        }
        const asksHolder = body['three_ds'] === true && !asText(card['pan']).endsWith('0036');
        const record: Fields = {
          uuid,
          charge: 7000 + this.charges.size,
          card,
          amount,
          type: body['type'],
          status: 'Pending',
          currency: '£',
          payUrl: asksHolder ? `${origin}/bank?${uuid}` : '',
        };
        this.charges.set(uuid, { session, returnUrl: asText(body['returnUrl']), record });
        if (asText(card['pan']).endsWith('0002')) {
          Object.assign(record, { status: 'Declined', errorMsg: 'Your card was declined.', payUrl: '' });
        } else if (!asksHolder) {
          this.settle(uuid, true);
        }
        return record;
      },
      resolvecharge: ({ body }, { driver }) => {
        const charge = [...this.charges.values()].find(
          ({ record }) => record['uuid'] === body['uuid'] || record['charge'] === body['charge'],
        );
        if (charge?.session.driver !== driver) {
          throw new Refusal(ChargeResult.unknownCharge);
        }
        return charge.record;
      },
    },
  };

  /** The page on which the card holder agrees or not; answers lead back to the app. */
  page(uuid: string): string | undefined {
    const amount = asNumber(this.charges.get(uuid)?.record['amount']);
    return amount === undefined
      ? undefined
      : `<!doctype html><meta name="viewport" content="width=device-width"><title>Demo bank</title>
<body style="font:18px sans-serif;text-align:center;padding:1em"><h1>Demo bank</h1>
<p>Pay £${(amount / 100).toFixed(2)} to the fleet?</p><form method="post">
<button name="answer" value="yes" style="font-size:1.2em">Approve</button>
<button name="answer" value="no" style="font-size:1.2em">Decline</button></form>`;
  }

  /** Takes the card holder's answer and gives the address to go on to. */
  settle(uuid: string, approved: boolean): string | undefined {
    const charge = this.charges.get(uuid);
    if (!charge) {
      return undefined;
    }
    if (charge.record['status'] === 'Pending') {
      Object.assign(
        charge.record,
        approved
          ? { status: 'Authorised', authorised: true, authCode: 'D204917' }
          : { status: 'Declined', errorMsg: 'The payment was not approved.' },
      );
      if (approved) {
        this.credit(charge);
      }
    }
    return /^https?:\/\//.test(charge.returnUrl) ? charge.returnUrl : undefined;
  }

  private credit({ session: { driver, fleet }, record }: Charge): void {
    const account = this.world.portal.of(driver.driverUserID, fleet?.fleetID ?? 0);
    const amount = asNumber(record['amount']) ?? 0;
    account.balance -= amount;
    account.ledger.unshift(ledgerEntry(0, 'Card payment, thank you', -amount / 100));
  }
}
