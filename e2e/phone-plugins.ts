import type { PhoneOptions, Plugins } from './phone-shell.ts';

/**
 * Gives the phone its plugins. They answer as their own code on the phone does: with the same, as late, or not at all.
 * Runs in the page, so it can use nothing from outside.
 */
export function installPlugins({ platform, location, mayNotify, isBusy }: Required<PhoneOptions>): void {
  const { phone } = window;
  const isAndroid = platform === 'android';
  const never = new Promise<never>(() => undefined);
  const later = (ms = 100) => new Promise<void>((resolve) => setTimeout(resolve, ms));
  const failure = (message: string, code?: string) => Object.assign(new Error(message), { code });

  /** A window of the phone's own. On Android the app then lies behind it. */
  const openWindow = async () => {
    if (isAndroid) {
      phone.leave(true);
      await later();
      phone.leave(false);
    }
  };
  /** Nobody answers an app that lies behind another one. */
  const ask = async (question: string) => {
    phone.questions.push(question);
    await (phone.isBehind ? never : openWindow());
  };

  const isExact = location === 'exact';
  const isGranted = isExact || location === 'off';
  const isFound = isExact || location === 'rough';
  /** Android asks for whatever is missing, each time. */
  const allowPosition = async ({ enableHighAccuracy }: PositionOptions) => {
    if (isAndroid && (!isFound || (enableHighAccuracy && !isExact))) {
      await ask('location');
    }
    if (!isFound) {
      throw failure('Location permission request was denied.', 'OS-PLUG-GLOC-0003');
    }
  };
  // A browser that is watched would answer only once the position changes.
  const currentPosition = () =>
    new Promise<GeolocationPosition>((resolve, reject) =>
      navigator.geolocation.getCurrentPosition(resolve, reject, { maximumAge: Infinity }),
    );
  const toPosition = ({ coords, timestamp }: GeolocationPosition) => {
    const { latitude, longitude, accuracy, speed } = coords;
    return { timestamp, coords: { latitude, longitude, accuracy, speed } };
  };
  const watches = new Map<string, number>();
  const watch = (callId: string, tell: PositionCallback) => {
    watches.set(callId, navigator.geolocation.watchPosition(tell));
  };
  const clearWatch = ({ id }: { id: string }) => {
    navigator.geolocation.clearWatch(watches.get(id) ?? 0);
    watches.delete(id);
  };

  let hasNetwork = true;
  const network = () => ({ connected: hasNetwork, connectionType: hasNetwork ? 'cellular' : 'none' });
  const tellNetwork = () => phone.emit('Network', 'networkStatusChange', network());
  phone.setNetwork = (isThere) => {
    hasNetwork = isThere;
    // Android's plugin looks away while the app does.
    if (!isAndroid || !phone.isBehind) {
      tellNetwork();
    }
  };

  const loaded = new Set<string>();
  const sounds = new Map<string, { isPlaying: boolean; isPaused: boolean; isLoop: boolean }>();
  Object.defineProperty(phone, 'ringing', {
    get: () => Array.from(sounds).flatMap(([key, { isPlaying, isLoop }]) => (isPlaying && isLoop ? key : [])),
  });
  if (isAndroid) {
    phone.onLeave.push((isBehind) => {
      if (!isBehind && hasNetwork) {
        tellNetwork();
      }
      for (const sound of sounds.values()) {
        const { isPlaying, isPaused } = sound;
        sound.isPlaying = !isBehind && (isPlaying || isPaused);
        sound.isPaused = isBehind && isPlaying;
      }
    });
  }

  const sockets: WebSocket[] = [];
  const timers = new Map<number, number>();
  let hush = (): void => undefined;
  const done = () => undefined;

  const plugins: Plugins = {
    App: { getInfo: () => ({ id: 'com.example.driver', version: '1.0.0' }) },
    Device: {
      getId: () => ({ identifier: 'phone-1' }),
      getInfo: () => ({ manufacturer: 'Acme', model: 'One', platform, osVersion: isAndroid ? '14' : '17.4' }),
    },
    Preferences: {
      get: ({ key }) => ({ value: localStorage.getItem(key) }),
      set: ({ key, value }) => localStorage.setItem(key, value),
      remove: ({ key }) => localStorage.removeItem(key),
      configure: done,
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
      enableIdleModeDetector: done,
      disableIdleModeDetector: done,
    },
    NativeTimerPlugin: {
      startTimer: ({ period, repeat, sequenceNumber }, report) => {
        timers.set(sequenceNumber, (repeat ? setInterval : setTimeout)(() => report({}), period) as never);
      },
      cancelTimer: ({ sequenceNumber }) => {
        clearInterval(timers.get(sequenceNumber));
        timers.delete(sequenceNumber);
      },
      clearTimers: done,
    },
    Geolocation: {
      checkPermissions: () => {
        if (location === 'off') {
          throw failure('Location services are not enabled.', 'OS-PLUG-GLOC-0007');
        }
        const state = (isAllowed: boolean) => (isAllowed ? 'granted' : 'denied');
        return { location: state(isExact || (isFound && !isAndroid)), coarseLocation: state(isFound) };
      },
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
        if (!isFound || (isAndroid && !isExact)) {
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
      getLocationAccuracyAuthorization: () => ({ accuracy: isGranted ? 'FULL' : 'REDUCED' }),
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
      createChannel: done,
    },
    PushNotifications: {
      requestPermissions: async () => {
        await (mayNotify ? undefined : ask('notifications'));
        return { receive: mayNotify ? 'granted' : 'denied' };
      },
      createChannel: done,
      register: done,
    },
    NativeAudio: {
      preload: async ({ assetId }) => {
        if (sounds.has(assetId)) {
          throw failure('Audio Asset already exists');
        }
        if (isBusy && !loaded.has(assetId)) {
          loaded.add(assetId);
          throw failure('Prepare failed.: status=0x1');
        }
        await later(isBusy ? 3000 : 20);
        sounds.set(assetId, { isPlaying: false, isPaused: false, isLoop: false });
      },
      unload: ({ assetId }) => void sounds.delete(assetId),
      isPlaying: ({ assetId }) => {
        const sound = sounds.get(assetId);
        if (!sound) {
          throw failure('Audio Asset is missing');
        }
        return { isPlaying: sound.isPlaying };
      },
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
              phone.emit('NativeAudio', 'complete', { assetId });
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
        void later().then(() => phone.emit('SpeechRecognition', 'partialResults', heard));
        return undefined;
      },
      stop: () =>
        isAndroid ? never : phone.emit('SpeechRecognition', 'listeningState', { status: 'stopped' }),
    },
    Badge: {
      checkPermissions: () => ({ display: 'granted' }),
      set: ({ count }) => void (phone.badge = count),
      clear: () => void (phone.badge = 0),
    },
    KeepAwake: { keepAwake: done, allowSleep: done },
    Keyboard: { hide: done, setStyle: done, setResizeMode: done },
    SplashScreen: { hide: done },
    StatusBar: { setBackgroundColor: done },
  };
  const onAndroid: Plugins = {
    AndroidPermissionsPlugin: {
      check: ({ permissions }) => ({ isGranted: isGranted || !/LOCATION/.test(permissions) }),
      request: async ({ permissions }) => {
        if (isGranted || !/LOCATION/.test(permissions)) {
          return { isGranted: true };
        }
        await ask('location');
        return { isGranted: false };
      },
    },
    BackgroundModePlugin: { enable: done, disable: done, disableWebViewOptimizations: done },
    FareMeterWidgetPlugin: {
      androidOSVersion: () => ({ version: 34 }),
      checkPermission: () => ({ hasPermission: true }),
      isOpen: () => ({ isOpen: phone.overlay !== null }),
      open: (config) => void (phone.overlay = config),
      update: (values) => void (phone.overlay = { ...phone.overlay, ...values }),
      close: () => void (phone.overlay = null),
    },
    SystemBarPlugin: { setStatusBarColor: done },
    TolvexBluetoothPlugin: {
      bleConnect: (_options, report) => void (phone.tellBox = report),
      bleDisconnect: () => void (phone.tellBox = undefined),
    },
  };
  phone.install({ ...plugins, ...(isAndroid ? onAndroid : { SystemSoundPlugin: { play: done } }) });
}
