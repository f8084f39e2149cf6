/*
 * Turns the plugin's callback-style Bluetooth connection into a stream of box events. Each
 * subscription starts its own connection, and unsubscribing asks the plugin to disconnect. Only
 * events reach the subscriber: success and failure go to the log, so the stream neither completes
 * nor errors by itself.
 */
import { inject, Injectable } from '@angular/core';
import { registerPlugin } from '@capacitor/core';
import { Observable } from 'rxjs';

import { LoggingService } from '../logging/logging.service';
import { Platform } from './platform';

/** What the box in the car says. */
export interface BoxEvent {
  readonly result: string;
}

interface TolvexBluetoothPlugin {
  bleConnect(
    options: { readonly meterType: string; readonly timeout: number },
    onEvent: (event: BoxEvent) => void,
    onSuccess: (answer: unknown) => void,
    onFailure: (error: unknown) => void,
  ): Promise<unknown>;
  bleDisconnect(): Promise<unknown>;
}

const plugin = registerPlugin<TolvexBluetoothPlugin>('TolvexBluetoothPlugin');

/** Reaches the meter box in the car. Only the app on Android can. */
@Injectable({ providedIn: 'root' })
export class OndrelBluetoothService {
  private readonly logger = inject(LoggingService).getLogger('Ondrel.Bluetooth');
  private readonly platform = inject(Platform);

  /** Stays connected as long as it is subscribed to. `timeout` is in milliseconds. */
  connect(meterType: string, timeout: number): Observable<BoxEvent> {
    return new Observable((subscriber) => {
      // Elsewhere the plugin is never called, and the stream stays silent without ending.
      if (!this.platform.isAndroid) {
        return undefined;
      }
      // The first call fixes the label and the second takes the answer, so the same helper fits
      // the plugin's callbacks and a rejected promise.
      const report = (what: string) => (answer: unknown) => this.logger.info(what, answer);
      this.logger.info('connect', meterType, timeout);
      plugin
        .bleConnect(
          { meterType, timeout },
          (event) => {
            this.logger.info('onEvent', event);
            subscriber.next(event);
          },
          report('connected'),
          report('failed'),
        )
        .catch(report('failed'));
      return () => {
        this.logger.info('disconnect');
        plugin.bleDisconnect().catch(report('disconnect'));
      };
    });
  }
}
