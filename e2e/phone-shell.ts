import type { Phone, PhoneOptions } from './phone.ts';

/** What the phone hands to the page for one call of a plugin. */
type Report = (data: object | void, error?: { readonly message: string; readonly code?: string }) => void;

/**
 * Answers a call as the plugin's own code on the phone does, with an object or nothing, or not at all. Each has options
 * of its own; what is wrong with them shows in the test.
 */
// eslint-disable-next-line @typescript-eslint/no-explicit-any
type Method = (options: any, report: Report, callId: string) => object | void | Promise<object | void>;

interface Call {
  readonly callbackId: string;
  readonly pluginId: string;
  readonly methodName: string;
  // eslint-disable-next-line @typescript-eslint/no-explicit-any
  readonly options: any;
}

/** Runs in the page before the bridge of the phone's shell and can use nothing from outside. */
export function installShell({ platform, location, mayNotify }: Required<PhoneOptions>): void {
  const isAndroid = platform === 'android';
  const never = new Promise<never>(() => undefined);
  const later = (ms = 100) => new Promise<void>((resolve) => setTimeout(resolve, ms));
  const failure = (message: string, code?: string) => Object.assign(new Error(message), { code });

  const sounds = new Map<string, { isPlaying: boolean; isPaused: boolean; isLoop: boolean }>();
  const phone: Phone = {
    isBehind: false,
    hasNetwork: true,
    questions: [],
    notices: {},
    overlay: null,
    said: [],
    answers: [],
    badge: 0,
    get ringing() {
      return Array.from(sounds).flatMap(([key, { isPlaying, isLoop }]) => (isPlaying && isLoop ? key : []));
    },
    leave(isBehind) {
      phone.isBehind = isBehind;
      draw(!isBehind);
      if (isAndroid) {
        sounds.forEach((sound) => {
          const wasPaused = sound.isPaused;
          sound.isPaused = isBehind && sound.isPlaying;
          sound.isPlaying = !isBehind && (sound.isPlaying || wasPaused);
        });
      }
      emit('App', isBehind ? 'pause' : 'resume');
      if (phone.hasNetwork) {
        tellNetwork();
      }
    },
    setNetwork(hasNetwork) {
      phone.hasNetwork = hasNetwork;
      tellNetwork();
    },
  };

  Object.defineProperty(document, 'hidden', { get: () => phone.isBehind });
  const frames: FrameRequestCallback[] = [];
  let { requestAnimationFrame } = window;
  /** Nothing is drawn of a page that nobody sees. */
  function draw(isSeen: boolean): void {
    if (isSeen) {
      window.requestAnimationFrame = requestAnimationFrame;
      frames.splice(0).forEach((frame) => window.requestAnimationFrame(frame));
    } else {
      ({ requestAnimationFrame } = window);
      window.requestAnimationFrame = (frame) => frames.push(frame);
    }
    document.dispatchEvent(new Event('visibilitychange'));
  }

  const listeners = new Map<string, { readonly event: string; readonly report: Report }>();
  function emit(plugin: string, event: string, data?: object): void {
    listeners.forEach((listener) => listener.event === `${plugin}.${event}` && listener.report(data));
  }
  const network = () => ({
    connected: phone.hasNetwork,
    connectionType: phone.hasNetwork ? 'cellular' : 'none',
  });
  function tellNetwork(): void {
    if (!isAndroid || !phone.isBehind) {
      emit('Network', 'networkStatusChange', network());
    }
  }

  /** A window of the phone's own. On Android the app then lies behind it. */
  const openWindow = async () => {
    if (isAndroid) {
      phone.leave(true);
      await later();
      phone.leave(false);
    }
  };
  /** Nobody sees a question of an app that lies behind another one. */
  const ask = async (question: string) => {
    phone.questions.push(question);
    await (phone.isBehind ? never : openWindow());
  };

  const isPlaced = location === 'exact';
  /** Android asks for what the app may not know yet, each time. */
  const allowPosition = async ({ enableHighAccuracy }: PositionOptions) => {
    if (isAndroid && (location === 'refused' || (enableHighAccuracy && !isPlaced))) {
      await ask('location');
    }
    if (location === 'refused') {
      throw failure('Location permission request was denied.', 'OS-PLUG-GLOC-0003');
    }
  };
  const toPosition = ({ coords, timestamp }: GeolocationPosition) => {
    const { latitude, longitude, accuracy, speed } = coords;
    return { timestamp, coords: { latitude, longitude, accuracy, speed } };
  };
  // A browser that is watched would answer only once the position changes.
  const currentPosition = () =>
    new Promise<GeolocationPosition>((resolve, reject) =>
      navigator.geolocation.getCurrentPosition(resolve, reject, { maximumAge: Infinity }),
    );
  const watches = new Map<string, number>();
  const watch = (callId: string, tell: PositionCallback) => {
    watches.set(callId, navigator.geolocation.watchPosition(tell));
  };
  const clearWatch = ({ id }: { id: string }) => navigator.geolocation.clearWatch(watches.get(id) ?? 0);

  const sockets: WebSocket[] = [];
  const timers = new Map<number, number>();
  let hush = (): void => undefined;

  const plugins: Record<string, Record<string, Method>> = {
    App: { getInfo: () => ({ id: 'com.example.driver', version: '1.0.0' }) },
    Device: {
      getId: () => ({ identifier: 'phone-1' }),
      getInfo: () => ({ manufacturer: 'Acme', model: 'One', platform, osVersion: isAndroid ? '14' : '17.4' }),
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
      takePhoto: async () => {
        await openWindow();
        return { webPath: document.createElement('canvas').toDataURL('image/jpeg') };
      },
    },
    FilePicker: {
      pickFiles: async ({ types: [mimeType] }) => {
        await openWindow();
        return { files: [{ name: 'policy.pdf', mimeType, webPath: `data:${mimeType};base64,AAAA` }] };
      },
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
      checkPermissions: () => ({
        location: isPlaced || (!isAndroid && location === 'rough') ? 'granted' : 'denied',
        coarseLocation: location === 'refused' ? 'denied' : 'granted',
      }),
      getCurrentPosition: async (options) => {
        await allowPosition(options);
        return { ...toPosition(await currentPosition()), timestamp: Date.now() };
      },
      watchPosition: async (options, report, callId) => {
        await allowPosition(options);
        watch(callId, (position) => report(toPosition(position)));
      },
      clearWatch,
    },
    BackgroundGeolocation: {
      addWatcher: async ({ distanceFilter = 0 }, report, callId) => {
        if (location === 'refused' || (isAndroid && !isPlaced)) {
          throw failure('Permission denied.', 'NOT_AUTHORIZED');
        }
        let last: number | undefined;
        const tell = ({ coords, timestamp: time }: GeolocationPosition) => {
          const { latitude, longitude, accuracy, speed } = coords;
          // The car drives north.
          if (last === undefined || Math.abs(latitude - last) * 111_195 >= distanceFilter) {
            last = latitude;
            report({ latitude, longitude, accuracy, speed, bearing: 0, altitude: 0, simulated: false, time });
          }
        };
        watch(callId, tell);
        tell(await currentPosition());
      },
      removeWatcher: clearWatch,
    },
    LocationDiagnosticsPlugin: {
      getLocationAuthorizationStatus: () => {
        const [granted, denied] = isAndroid ? ['GRANTED', 'DENIED_ALWAYS'] : ['authorized', 'denied_always'];
        return { status: location === 'refused' ? denied : granted };
      },
      getLocationAccuracyAuthorization: () => ({ accuracy: isPlaced ? 'FULL' : 'REDUCED' }),
    },
    BatteryStatusPlugin: { getStatus: () => ({ isPlugged: true }) },
    TolvexBackgroundStatePlugin: { isAppInBackground: () => ({ value: phone.isBehind }) },
    Network: { getStatus: network },
    LocalNotifications: {
      areEnabled: () => ({ value: mayNotify }),
      schedule: async ({ notifications }) => {
        if (!mayNotify) {
          await ask('notifications');
          throw failure('Notifications are not enabled on this device.', 'OS-PLUG-LNOT-0005');
        }
        for (const { id, title, body, isExactNotification = true } of notifications) {
          if (isAndroid && isExactNotification) {
            await ask('alarms & reminders');
          }
          phone.notices[id] = `${title} ${body}`;
        }
        return { notifications };
      },
      removeDeliveredNotificationsById: ({ ids }) =>
        (ids as number[]).forEach((id) => delete phone.notices[id]),
    },
    PushNotifications: {
      requestPermissions: async () => {
        await (mayNotify ? undefined : ask('notifications'));
        return { receive: mayNotify ? 'granted' : 'denied' };
      },
    },
    NativeAudio: {
      preload: async ({ assetId }) => {
        if (sounds.has(assetId)) {
          throw failure('Audio Asset already exists');
        }
        await later(20);
        sounds.set(assetId, { isPlaying: false, isPaused: false, isLoop: false });
      },
      unload: ({ assetId }) => void sounds.delete(assetId),
      play: ({ assetId }) => {
        const sound = sounds.get(assetId);
        if (!sound) {
          return never;
        }
        sound.isLoop = false;
        // Android looks for the beginning first, whatever happens meanwhile.
        void later(isAndroid ? 20 : 0)
          .then(() => (sound.isPlaying = true))
          .then(() => later(1000))
          .then(() => {
            if (sound.isPlaying && !sound.isLoop) {
              sound.isPlaying = false;
              emit('NativeAudio', 'complete', { assetId });
            }
          });
        return undefined;
      },
      loop: ({ assetId }) => {
        const sound = sounds.get(assetId);
        if (sound) {
          sound.isLoop = true;
          sound.isPlaying ||= !isAndroid;
        }
        return isAndroid ? never : undefined;
      },
      // A sound that Android has paused goes on later all the same.
      stop: ({ assetId }) => {
        const sound = sounds.get(assetId);
        if (!sound) {
          throw failure('Asset is not loaded');
        }
        sound.isPlaying = false;
      },
    },
    TextToSpeech: {
      speak: ({ text }) => {
        hush();
        phone.said.push(text);
        return new Promise((resolve) => {
          const end = setTimeout(resolve, 100);
          // Android tells nothing of a text that was cut off.
          hush = () => (isAndroid ? clearTimeout(end) : resolve());
        });
      },
      stop: () => hush(),
    },
    SpeechRecognition: {
      available: () => ({ available: true }),
      checkPermissions: () => ({ speechRecognition: 'granted' }),
      start: async () => {
        const answer = phone.answers.shift() ?? '';
        phone.said.push(`(${answer})`);
        const heard = { matches: [answer] };
        if (isAndroid) {
          await openWindow();
          return heard;
        }
        void later().then(() => emit('SpeechRecognition', 'partialResults', heard));
        return undefined;
      },
      stop: () => (isAndroid ? never : emit('SpeechRecognition', 'listeningState', { status: 'stopped' })),
    },
    Badge: {
      checkPermissions: () => ({ display: 'granted' }),
      set: ({ count }) => void (phone.badge = count),
      clear: () => void (phone.badge = 0),
    },
  };
  const onAndroid: typeof plugins = {
    AndroidPermissionsPlugin: {
      check: ({ permissions }) => ({ isGranted: isPlaced || !/LOCATION/.test(permissions) }),
      request: async ({ permissions }) => {
        const isGranted = isPlaced || !/LOCATION/.test(permissions);
        await (isGranted ? undefined : ask('location'));
        return { isGranted };
      },
    },
    FareMeterWidgetPlugin: {
      androidOSVersion: () => ({ version: 34 }),
      checkPermission: () => ({ hasPermission: true }),
      isOpen: () => ({ isOpen: phone.overlay !== null }),
      open: (config) => void (phone.overlay = config),
      update: (values) => void (phone.overlay = { ...phone.overlay, ...values }),
      close: () => void (phone.overlay = null),
    },
    TolvexBluetoothPlugin: {
      bleConnect: (_options, report) => void (phone.tellBox = report),
      bleDisconnect: () => void (phone.tellBox = undefined),
    },
  };
  const withoutAnswer = {
    ...(isAndroid
      ? {
          BackgroundModePlugin: ['enable', 'disable', 'disableWebViewOptimizations'],
          LocalNotifications: ['createChannel'],
          PushNotifications: ['createChannel', 'register'],
          SystemBarPlugin: ['setStatusBarColor'],
        }
      : { PushNotifications: ['register'], SystemSoundPlugin: ['play'] }),
    KeepAwake: ['keepAwake', 'allowSleep'],
    Keyboard: ['hide', 'setStyle', 'setResizeMode'],
    NativeTimerPlugin: ['clearTimers'],
    NativeWebsocketPlugin: ['enableIdleModeDetector', 'disableIdleModeDetector'],
    Preferences: ['configure'],
    SplashScreen: ['hide'],
    StatusBar: ['setBackgroundColor', 'setStyle'],
  };
  Object.assign(plugins, isAndroid && onAndroid);
  for (const [plugin, methods] of Object.entries(withoutAnswer)) {
    const silent = methods.map((method) => [method, () => undefined]);
    plugins[plugin] = { ...plugins[plugin], ...Object.fromEntries(silent) };
  }

  const reporting = ['addListener', 'addWatcher', 'bleConnect', 'startTimer', 'watchPosition', 'wsConnect'];
  const listening = [{ name: 'addListener' }, { name: 'removeListener' }];
  const shell = {
    Plugins: {},
    PluginHeaders: Object.entries(plugins).map(([name, methods]) => ({
      name,
      methods: Object.keys(methods)
        .map((method) => ({ name: method, rtype: reporting.includes(method) ? 'callback' : 'promise' }))
        .concat(listening as never),
    })),
    /** The bridge puts it there. */
    fromNative: (_result: object): void => undefined,
  };

  async function receive({ callbackId, pluginId, methodName, options }: Call): Promise<void> {
    const isReporting = reporting.includes(methodName);
    const report: Report = (data, error) =>
      shell.fromNative({ callbackId, pluginId, methodName, success: !error, data, error, save: isReporting });
    if (methodName === 'addListener') {
      listeners.set(callbackId, { event: `${pluginId}.${options.eventName}`, report });
    } else if (methodName === 'removeListener') {
      listeners.delete(options.callbackId);
    } else {
      try {
        const answer = await plugins[pluginId]?.[methodName]?.(options, report, callbackId);
        if (!isReporting) {
          report(answer);
        }
      } catch (error) {
        const { message, code } = error as Error & { code?: string };
        report(undefined, { message, code });
      }
    }
  }
  const bridge = isAndroid
    ? { androidBridge: { postMessage: (call: string) => receive(JSON.parse(call) as Call) } }
    : { webkit: { messageHandlers: { bridge: { postMessage: receive } } } };
  Object.assign(window, { phone, Capacitor: shell, ...bridge });
}
