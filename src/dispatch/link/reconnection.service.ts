import { Injectable } from '@angular/core';
import { MonoTypeOperatorFunction } from 'rxjs';

/** Restarts a link that hangs; whoever asks while a restart runs joins it. */
@Injectable({ providedIn: 'root' })
export class ReconnectionService {
  get isMidReconnect(): boolean {
    return false;
  }

  /** Resolves when the link is up again. */
  reconnect(): Promise<void> {
    throw new Error('Not built yet');
  }

  /** Starts a reconnect when a request times out or cannot be sent, and passes its error on at once. */
  reconnectOp<T>(): MonoTypeOperatorFunction<T> {
    throw new Error('Not built yet');
  }

  /** Shows the driver that a running reconnect is waited for; fails when it takes longer than the time-out. */
  waitForReconnect(_timeoutMs?: number): Promise<void> {
    throw new Error('Not built yet');
  }
}
