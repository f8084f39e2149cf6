import { Injectable } from '@angular/core';
import { registerPlugin } from '@capacitor/core';

import { Bare, unwrap } from './bare-answer';

/** The fleet's own way to a token. */
export interface TerminalCredentials {
  readonly clientId?: string;
  readonly clientSecret?: string;
  readonly refreshToken?: string;
}

export interface TerminalPayment {
  /** In units of the currency, such as 12.5. */
  readonly amount: number;
  readonly currency: 'GBP' | 'EUR';
  readonly title: string;
  /** The app's own key, under which the payment is found again. */
  readonly foreignTxId: string;
}

export interface TerminalPaymentResult {
  /** The terminal has authorised the payment. */
  readonly success: boolean;
}

/** Only "SUCCESSFUL" means that the passenger has paid. */
export type SumupTransactionStatus =
  | 'SUCCESSFUL'
  | 'PAID_OUT'
  | 'CANCEL_FAILED'
  | 'CANCELLED'
  | 'CHARGEBACK'
  | 'FAILED'
  | 'REFUND_FAILED'
  | 'REFUNDED'
  | 'NON_COLLECTION';

export interface TerminalTransaction {
  readonly transactionCode: string;
  readonly merchantCode: string;
  readonly status?: SumupTransactionStatus;
  /** In units of the currency. */
  readonly amount: number;
  readonly cardNumber: string;
}

export interface TerminalReceipt {
  readonly cardNumber: string;
  readonly authCode: string;
  /** The terminal's serial number. */
  readonly deviceId: string;
  readonly expiry: string;
}

interface SumupTerminalPlugin {
  setupWithAPIKey(options: { readonly affiliateKey?: string }): Promise<void>;
  getToken(options: TerminalCredentials): Promise<{ readonly accessToken: string; readonly expiry: number }>;
  isLoggedIn(): Promise<Bare<boolean>>;
  login(options: { readonly accessToken: string }): Promise<void>;
  logout(): Promise<void>;
  prepareTerminal(): Promise<void>;
  makePayment(options: TerminalPayment): Promise<TerminalPaymentResult>;
  getTransactionHistory(options: {
    readonly foreignTxId: string;
    readonly accessToken: string;
  }): Promise<TerminalTransaction>;
  getReceiptDetails(options: {
    readonly transactionCode: string;
    readonly merchantCode: string;
    readonly accessToken: string;
  }): Promise<TerminalReceipt>;
}

const plugin = registerPlugin<SumupTerminalPlugin>('SumupTerminalPlugin');

/**
 * The card terminal that is paired with the phone. It takes one call at a time, but for what is asked while it waits for
 * a card. It fails with a code of its own, and may never answer: whoever calls it goes on without that.
 */
@Injectable({ providedIn: 'root' })
export class SumupTerminal {
  /** Readies it for the fleet, whose key this is. */
  async setupWithAPIKey(affiliateKey: string | undefined): Promise<void> {
    await plugin.setupWithAPIKey({ affiliateKey });
  }

  getToken(credentials: TerminalCredentials): Promise<{ accessToken: string; expiry: number }> {
    return plugin.getToken(credentials);
  }

  async isLoggedIn(): Promise<boolean> {
    return unwrap(await plugin.isLoggedIn());
  }

  async login(accessToken: string): Promise<void> {
    await plugin.login({ accessToken });
  }

  async logout(): Promise<void> {
    await plugin.logout();
  }

  /** Wakes the card reader. */
  async prepareTerminal(): Promise<void> {
    await plugin.prepareTerminal();
  }

  /** Charges a card, each time anew. Resolves when the terminal is done with it, whatever has come of it. */
  makePayment(payment: TerminalPayment): Promise<TerminalPaymentResult> {
    return plugin.makePayment(payment);
  }

  /** What has become of a payment. */
  getTransactionHistory(foreignTxId: string, accessToken: string): Promise<TerminalTransaction> {
    return plugin.getTransactionHistory({ foreignTxId, accessToken });
  }

  getReceiptDetails(
    { transactionCode, merchantCode }: TerminalTransaction,
    accessToken: string,
  ): Promise<TerminalReceipt> {
    return plugin.getReceiptDetails({ transactionCode, merchantCode, accessToken });
  }
}
