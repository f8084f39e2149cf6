import { Capacitor, registerPlugin } from '@capacitor/core';

/** What the phone tells of one websocket: first the outcome of the connect call, then each event of the socket. */
export interface NativeSocketReport {
  readonly callbackMethod?: 'onOpen' | 'onMessage' | 'onClose' | 'onFail';
  readonly webSocketId?: string;
  /** Only in the outcome of the connect call. */
  readonly isConnected?: boolean;
  readonly message?: string;
  readonly code?: number;
}

export interface NativeSocketError {
  readonly code?: number | string;
  readonly message?: string;
}

/** Websockets held by the phone's native layer, which keeps them while the page sleeps. */
export interface NativeWebsocketPlugin {
  wsConnect(
    options: {
      readonly url: string;
      readonly timeout: number;
      readonly pingInterval: number;
      readonly acceptAllCerts: boolean;
    },
    report: (report: NativeSocketReport | null, error?: NativeSocketError) => void,
  ): Promise<unknown>;
  wsSend(options: { readonly webSocketId: string; readonly message: string }): Promise<void>;
  wsClose(options: {
    readonly webSocketId: string;
    readonly code: number;
    readonly reason: string;
  }): Promise<void>;
  /** Watches for the phone putting the app to sleep; Android only. */
  enableIdleModeDetector(): Promise<void>;
  disableIdleModeDetector(): Promise<void>;
}

const name = 'NativeWebsocketPlugin';

export const NativeWebsocket = registerPlugin<NativeWebsocketPlugin>(name);

export const hasNativeWebsocket = (): boolean => Capacitor.isPluginAvailable(name);
