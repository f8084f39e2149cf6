/// <reference types="@capacitor/local-notifications" />
/// <reference types="@capacitor/splash-screen" />
/// <reference types="@capacitor/status-bar" />
import type { CapacitorConfig } from '@capacitor/cli';

/** The shells in which phones run the app. A fleet's own build gives them its own id and name. */
const config: CapacitorConfig = {
  appId: 'com.example.drivers',
  appName: 'Drivers App',
  webDir: 'dist/release/browser',
  // Else Android holds back the positions after five minutes with another app on the screen.
  android: { useLegacyBridge: true },
  plugins: {
    // The app takes it away as soon as the driver can do something.
    SplashScreen: { launchAutoHide: false, backgroundColor: '#005f4a' },
    // White on the page's dark bar. Android goes back to the first whenever the phone is turned or its own dark mode
    // changes, an iPhone to the second whenever the app's view reappears.
    SystemBars: { style: 'DARK' },
    StatusBar: { style: 'DARK' },
    LocalNotifications: { smallIcon: 'small_icon', iconColor: '#005f4a' },
  },
};

export default config;
