export interface PhoneOptions {
  readonly platform?: 'android' | 'ios';
  /** What the driver lets the app know of the position; "off" is the phone's own switch. */
  readonly location?: 'exact' | 'rough' | 'refused' | 'off';
  /** The driver lets the app show notices. */
  readonly mayNotify?: boolean;
  /** It first fails to load a sound, and then takes long. */
  readonly isBusy?: boolean;
}

/** What the driver hears and says, and sees outside the app. */
export interface PhoneAtHand {
  readonly said: string[];
  /** What the driver will say, each when the microphone next opens. */
  readonly answers: string[];
  /** On the app's icon. */
  badge: number;
  /** By their ids. */
  readonly notices: Record<number, string>;
  /** What the phone has asked the driver for, each in a window of its own. */
  readonly questions: string[];
  /** The sounds that go on until somebody stops them. */
  ringing: readonly string[];
  /** What lies over other apps; null while nothing does. */
  overlay: Readonly<Record<string, unknown>> | null;
}

/** Hands something to the page. The bridge carries only objects. */
export type Report = (
  data: object | void,
  error?: { readonly message: string; readonly code?: string },
) => void;

/** Each has options of its own; what is wrong with them shows in the test. */
export type Method = (
  // eslint-disable-next-line @typescript-eslint/no-explicit-any
  options: any,
  report: Report,
  callId: string,
) => object | void | Promise<object | void>;

/** By their names, and those of their methods. */
export type Plugins = Record<string, Record<string, Method>>;

/** The phone beside the page. */
export interface Phone extends PhoneAtHand {
  /** Another app is on the screen. */
  isBehind: boolean;
  leave(isBehind: boolean): void;
  /** Plugins hear of it before the page does. */
  readonly onLeave: ((isBehind: boolean) => void)[];
  install(plugins: Plugins): void;
  /** Tells whoever listens to the plugin. */
  emit(plugin: string, event: string, data?: object): void;
  setNetwork?: (hasNetwork: boolean) => void;
  /** Has the meter box in the car say something; absent while it is not connected. */
  tellBox?: (event: { readonly result: string }) => void;
}

declare global {
  interface Window {
    phone: Phone;
  }
}

interface Call {
  readonly callbackId: string;
  readonly pluginId: string;
  readonly methodName: string;
  readonly options: { readonly eventName?: string; readonly callbackId?: string };
}

/**
 * Puts the phone beside the page, where the shell's own bridge then finds it. Runs in the page, so it can use nothing from
 * outside.
 */
export function installShell(platform: string): void {
  const plugins: Plugins = {};
  const listeners = new Map<string, { readonly event: string; readonly report: Report }>();
  const reporting = ['addListener', 'addWatcher', 'bleConnect', 'startTimer', 'watchPosition', 'wsConnect'];
  const frames: FrameRequestCallback[] = [];
  let { requestAnimationFrame } = window;

  const phone: Phone = {
    said: [],
    answers: [],
    badge: 0,
    notices: {},
    questions: [],
    ringing: [],
    overlay: null,
    isBehind: false,
    onLeave: [],
    leave(isBehind) {
      phone.isBehind = isBehind;
      // Nothing is drawn of a page that nobody sees.
      if (isBehind) {
        ({ requestAnimationFrame } = window);
        window.requestAnimationFrame = (frame) => frames.push(frame);
      } else {
        window.requestAnimationFrame = requestAnimationFrame;
        frames.splice(0).forEach((frame) => window.requestAnimationFrame(frame));
      }
      document.dispatchEvent(new Event('visibilitychange'));
      phone.onLeave.forEach((tell) => tell(isBehind));
      phone.emit('App', isBehind ? 'pause' : 'resume');
    },
    install(more) {
      Object.assign(plugins, more);
      const listening = [{ name: 'addListener' }, { name: 'removeListener' }];
      shell.PluginHeaders = Object.entries(plugins).map(([name, methods]) => ({
        name,
        methods: Object.keys(methods)
          .map((method) => ({ name: method, rtype: reporting.includes(method) ? 'callback' : 'promise' }))
          .concat(listening as never),
      }));
    },
    emit(plugin, event, data) {
      listeners.forEach((listener) => listener.event === `${plugin}.${event}` && listener.report(data));
    },
  };
  const shell = {
    Plugins: {},
    PluginHeaders: [] as object[],
    /** The bridge puts it there. */
    fromNative: (_result: object): void => undefined,
  };

  async function receive({ callbackId, pluginId, methodName, options }: Call): Promise<void> {
    const save = reporting.includes(methodName);
    const report: Report = (data, error) =>
      shell.fromNative({ callbackId, pluginId, methodName, success: !error, data, error, save });
    if (methodName === 'addListener') {
      listeners.set(callbackId, { event: `${pluginId}.${options.eventName}`, report });
    } else if (methodName === 'removeListener') {
      listeners.delete(String(options.callbackId));
    } else {
      try {
        const answer = await plugins[pluginId]?.[methodName]?.(options, report, callbackId);
        if (!save) {
          report(answer);
        }
      } catch (error) {
        const { message, code } = error as Error & { code?: string };
        report(undefined, { message, code });
      }
    }
  }
  const bridge =
    platform === 'android'
      ? { androidBridge: { postMessage: (call: string) => receive(JSON.parse(call) as Call) } }
      : { webkit: { messageHandlers: { bridge: { postMessage: receive } } } };
  Object.assign(window, { phone, Capacitor: shell, ...bridge });
  Object.defineProperty(document, 'hidden', { get: () => phone.isBehind });
}
