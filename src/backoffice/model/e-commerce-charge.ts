import { CardType } from './card-details';
import { takeFields } from './take-fields';

export class ECommerceCard {
  pan = '';
  /** "MM/YY". */
  expiry = '';
  /** The card's token at the payment provider. */
  token = '';
  type = CardType.DEFAULT;
}

export enum ECommerceChargeType {
  NONE = '',
  CHARGE = 'Charge',
  REFUND = 'Refund',
  TIP = 'Tip',
}

export enum ECommerceChargeStatus {
  PENDING = 'Pending',
  CONFIRMING = 'Confirming',
  AUTHORISED = 'Authorised',
  DECLINED = 'Declined',
}

/** A card payment of the driver to the fleet, as the e-commerce service knows it. Amounts are in minor units. */
export class ECommerceCharge {
  /** The caller's own name for the charge. */
  uuid = '';
  /** The service's number for it. */
  charge = 0;
  card = new ECommerceCard();
  amount = 0;
  type = ECommerceChargeType.NONE;
  status = ECommerceChargeStatus.PENDING;
  desc = '';
  /** The bank may ask the card holder to confirm. */
  three_ds = false;
  reuse = false;
  job = 0;
  accuser = 0;
  driver = 0;
  dct = 0;
  /** Where the card holder confirms. */
  payUrl = '';
  paySecret = '';
  authorised = false;
  authCode = '';
  errorMsg = '';
  currency = '';

  /** What the reply leaves out keeps its default. */
  static from(reply: Partial<ECommerceCharge>): ECommerceCharge {
    const card = takeFields(new ECommerceCard(), reply.card ?? {});
    return takeFields(new ECommerceCharge(), { ...reply, card });
  }
}
