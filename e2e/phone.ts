import type { Page } from '@playwright/test';

/** What the driver lets the app know of the position, by Android's own names. */
export type LocationPermission = 'GRANTED' | 'GRANTED_WHEN_IN_USE' | 'DENIED_ALWAYS';

/**
 * Has the page run as in the app's shell on an Android phone, from its next start on: with a bridge to plugins that
 * do here what they do there. The websocket, the timers, the storage and the position then go their native ways.
 */
export async function becomePhone(page: Page, permission: LocationPermission = 'GRANTED'): Promise<void> {
  await page.addInitScript(installBridge, permission);
}

/** What the phone does beside the page. */
export interface PhoneState {
  /** Another app is on the screen. */
  isInBackground: boolean;
  /** What lies over that app; null while nothing does. */
  overlay: Readonly<Record<string, unknown>> | null;
  /** Has the meter box in the car say something; absent while it is not connected. */
  tellBox?: (event: { readonly result: string }) => void;
}

/** Puts another app on the screen, or this one back. It takes the app a few seconds to notice. */
export async function leaveApp(page: Page, isInBackground: boolean): Promise<void> {
  await page.evaluate((value) => {
    (globalThis as unknown as { phone: PhoneState }).phone.isInBackground = value;
  }, isInBackground);
}

export function overlay(page: Page): Promise<PhoneState['overlay']> {
  return page.evaluate(() => (globalThis as unknown as { phone: PhoneState }).phone.overlay);
}

/** The driver presses the meter box: "0" to begin, "1" to end. */
export async function pressBox(page: Page, result: string): Promise<void> {
  await page.evaluate((value) => {
    (globalThis as unknown as { phone: PhoneState }).phone.tellBox?.({ result: value });
  }, result);
}

/** What the driver hears and says, and sees on the app's icon. */
interface PhoneAtHand {
  readonly said: string[];
  /** What the driver will say, each when the microphone next opens. */
  readonly answers: string[];
  badge: number;
}

/** Everything that the phone has said so far, and the number on the app's icon. */
export function phoneAtHand(page: Page): Promise<PhoneAtHand> {
  return page.evaluate(() => Reflect.get(window, 'phoneAtHand') as PhoneAtHand);
}

/** Has the driver say this, one text for each time that the phone listens. */
export async function willSay(page: Page, ...answers: string[]): Promise<void> {
  await page.evaluate(
    (texts) => (Reflect.get(window, 'phoneAtHand') as PhoneAtHand).answers.push(...texts),
    answers,
  );
}

/** Takes from that phone the plugins that come with a fleet's own build: what is left is this project's. */
export async function withoutFleetPlugins(page: Page): Promise<void> {
  await page.addInitScript(() => {
    const { Capacitor } = globalThis as unknown as { Capacitor: { PluginHeaders: { name: string }[] } };
    Capacitor.PluginHeaders = Capacitor.PluginHeaders.filter(({ name }) => !/Plugin$|^KeepAwake$/.test(name));
  });
}

/** Runs in the page, so it can use nothing from outside. */
function installBridge(permission: LocationPermission): void {
  type Report = (value: unknown, error?: unknown) => void;
  // Each plugin has options of its own; what is wrong with them shows in the test.
  // eslint-disable-next-line @typescript-eslint/no-explicit-any
  type Method = (options: any, report: Report) => unknown;

  const isGranted = permission === 'GRANTED';
  const phone: PhoneState = { isInBackground: false, overlay: null };
  const sockets: WebSocket[] = [];
  const timers = new Map<number, number>();
  const toPosition = ({ coords, timestamp }: GeolocationPosition) => ({
    timestamp,
    coords: { latitude: coords.latitude, longitude: coords.longitude, accuracy: coords.accuracy },
  });

  const atHand: PhoneAtHand = { said: [], answers: [], badge: 0 };
  const later = (value?: unknown) => new Promise((resolve) => setTimeout(resolve, 100, value));

  const plugins: Record<string, Record<string, Method>> = {
    App: { getInfo: () => ({ id: 'com.example.driver', version: '1.0.0' }) },
    Device: {
      getId: () => ({ identifier: 'phone-1' }),
      getInfo: () => ({ manufacturer: 'Acme', model: 'One', platform: 'android', osVersion: '13' }),
    },
    Preferences: {
      get: ({ key }) => ({ value: localStorage.getItem(key) }),
      set: ({ key, value }) => localStorage.setItem(key, value),
      remove: ({ key }) => localStorage.removeItem(key),
    },
    SecureStorage: {
      internalGetItem: ({ prefixedKey }) => ({ data: localStorage.getItem(prefixedKey) }),
      internalSetItem: ({ prefixedKey, data }) => localStorage.setItem(prefixedKey, data),
      internalRemoveItem: ({ prefixedKey }) => {
        localStorage.removeItem(prefixedKey);
        return { success: true };
      },
    },
    // Both leave the file where the page can fetch it.
    Camera: {
      takePhoto: () => ({ webPath: document.createElement('canvas').toDataURL('image/jpeg') }),
    },
    FilePicker: {
      pickFiles: ({ types: [mimeType] }) => ({
        files: [{ name: 'policy.pdf', mimeType, webPath: `data:${mimeType};base64,AAAA` }],
      }),
    },
    BiometricAuthNative: { checkBiometry: () => ({ deviceIsSecure: true }) },
    NativeWebsocketPlugin: {
      wsConnect: ({ url }, report) => {
        const socket = new WebSocket(url);
        const webSocketId = String(sockets.push(socket) - 1);
        const tell = (callbackMethod: string, more = {}) => report({ callbackMethod, webSocketId, ...more });
        socket.onopen = () => tell('onOpen');
        socket.onmessage = ({ data }) => tell('onMessage', { message: data });
        socket.onerror = () => tell('onFail', { message: 'No route to host' });
        socket.onclose = ({ code }) => tell('onClose', { code });
      },
      wsSend: ({ webSocketId, message }) => sockets[webSocketId]?.send(message),
      wsClose: ({ webSocketId, code }) => sockets[webSocketId]?.close(code),
    },
    NativeTimerPlugin: {
      startTimer: ({ period, repeat, sequenceNumber }, report) => {
        timers.set(sequenceNumber, (repeat ? setInterval : setTimeout)(() => report({}), period) as never);
      },
      cancelTimer: ({ sequenceNumber }) => {
        clearInterval(timers.get(sequenceNumber));
        timers.delete(sequenceNumber);
      },
    },
    Geolocation: {
      checkPermissions: () => ({ location: isGranted ? 'granted' : 'denied' }),
      requestPermissions: () => ({ location: isGranted ? 'granted' : 'denied' }),
      // A browser that is watched would answer only once the position changes.
      getCurrentPosition: () =>
        new Promise((resolve, reject) =>
          navigator.geolocation.getCurrentPosition(
            (position) => resolve({ ...toPosition(position), timestamp: Date.now() }),
            reject,
            { maximumAge: Infinity },
          ),
        ),
      watchPosition: (_options, report) =>
        navigator.geolocation.watchPosition((position) => report(toPosition(position))),
    },
    LocationDiagnosticsPlugin: {
      getLocationAuthorizationStatus: () => ({ status: permission }),
      getLocationAccuracyAuthorization: () => ({ accuracy: 'FULL' }),
    },
    AndroidPermissionsPlugin: { check: () => ({ isGranted }), request: () => ({ isGranted }) },
    BatteryStatusPlugin: { getStatus: () => ({ isPlugged: true }) },
    TolvexBackgroundStatePlugin: { isAppInBackground: () => ({ value: phone.isInBackground }) },
    FareMeterWidgetPlugin: {
      androidOSVersion: () => 33,
      checkPermission: () => ({ hasPermission: true }),
      isOpen: () => phone.overlay !== null,
      open: (config) => void (phone.overlay = config),
      update: (values) => void (phone.overlay = { ...phone.overlay, ...values }),
      close: () => void (phone.overlay = null),
    },
    TolvexBluetoothPlugin: {
      bleConnect: (_options, report) => void (phone.tellBox = report),
      bleDisconnect: () => void (phone.tellBox = undefined),
    },
    LocalNotifications: {
      areEnabled: () => ({ value: true }),
      getByIds: () => ({ notifications: [] }),
      schedule: ({ notifications }) => ({ notifications }),
    },
    PushNotifications: { requestPermissions: () => ({ receive: 'granted' }) },
    TextToSpeech: {
      speak: ({ text }) => {
        atHand.said.push(text);
        return later();
      },
    },
    SpeechRecognition: {
      available: () => ({ available: true }),
      checkPermissions: () => ({ speechRecognition: 'granted' }),
      start: () => {
        const answer = atHand.answers.shift();
        atHand.said.push(`(${answer})`);
        return later({ matches: [answer] });
      },
    },
    Badge: {
      checkPermissions: () => ({ display: 'granted' }),
      set: ({ count }) => (atHand.badge = count),
      clear: () => (atHand.badge = 0),
    },
  };
  const withoutAnswer = {
    BackgroundGeolocation: ['addWatcher', 'removeWatcher'],
    BackgroundModePlugin: ['enable', 'disable', 'disableWebViewOptimizations'],
    Geolocation: ['clearWatch'],
    KeepAwake: ['keepAwake', 'allowSleep'],
    Keyboard: ['hide', 'setStyle'],
    LocalNotifications: ['createChannel', 'removeDeliveredNotificationsById'],
    NativeAudio: ['preload', 'unload', 'play', 'loop', 'stop'],
    NativeTimerPlugin: ['clearTimers'],
    NativeWebsocketPlugin: ['enableIdleModeDetector', 'disableIdleModeDetector'],
    Preferences: ['configure'],
    PushNotifications: ['createChannel', 'register'],
    SplashScreen: ['hide'],
    StatusBar: ['setBackgroundColor', 'setStyle'],
    SystemBarPlugin: ['setStatusBarColor'],
    TextToSpeech: ['stop'],
  };
  for (const [plugin, methods] of Object.entries(withoutAnswer)) {
    const silent = methods.map((method) => [method, () => undefined]);
    plugins[plugin] = { ...plugins[plugin], ...Object.fromEntries(silent) };
  }

  const reporting = ['addListener', 'addWatcher', 'bleConnect', 'startTimer', 'watchPosition', 'wsConnect'];
  const headers = Object.entries(plugins).map(([name, methods]) => ({
    name,
    methods: [...Object.keys(methods), 'addListener', 'removeListener'].map((method) => ({
      name: method,
      rtype: reporting.includes(method) ? 'callback' : 'promise',
    })),
  }));
  const call = async (plugin: string, method: string, options: unknown, report: Report = () => undefined) =>
    plugins[plugin]?.[method]?.(options ?? {}, report);
  Object.assign(window, {
    phone,
    phoneAtHand: atHand,
    androidBridge: {},
    Capacitor: {
      PluginHeaders: headers,
      nativePromise: call,
      nativeCallback: async (...parts: Parameters<typeof call>) => {
        await call(...parts);
        return 'callback-1';
      },
    },
  });
}
