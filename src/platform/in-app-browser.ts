import { inject, Injectable } from '@angular/core';
import { DefaultWebViewOptions, InAppBrowser as NativeBrowser } from '@capacitor/inappbrowser';

import { Platform } from './platform';

/** Shows web pages of others over the app. An ordinary browser opens a tab beside it. */
@Injectable({ providedIn: 'root' })
export class InAppBrowser {
  private readonly platform = inject(Platform);
  private isOpen = false;
  private tab?: Window | null;

  /** Takes web addresses only, as does `openDocument`: any other could run code in the app's name. */
  async open(address: string): Promise<void> {
    const url = webAddress(address);
    if (!this.platform.isDevice) {
      this.tab = window.open(url);
      if (this.tab) {
        this.tab.opener = null;
      }
      return;
    }
    this.isOpen = true;
    const { android } = DefaultWebViewOptions;
    await NativeBrowser.openInWebView({
      url: url.href,
      options: {
        ...DefaultWebViewOptions,
        showURL: !this.platform.isIos,
        android: { ...android, allowZoom: false },
      },
    });
  }

  /** Android shows a PDF only outside the app. */
  async openDocument(address: string): Promise<void> {
    await (this.platform.isAndroid ? this.openOutside(address) : this.open(address));
  }

  /** Leaves the app for the phone's own browser. */
  async openOutside(address: string): Promise<void> {
    if (this.platform.isDevice) {
      await NativeBrowser.openInExternalBrowser({ url: webAddress(address).href });
    } else {
      await this.open(address);
    }
  }

  async close(): Promise<void> {
    this.tab?.close();
    this.tab = undefined;
    if (this.isOpen) {
      this.isOpen = false;
      await NativeBrowser.close();
    }
  }
}

function webAddress(address: string): URL {
  const url = new URL(URL.canParse(address) ? address : `https://${address}`);
  if (!/^https?:$/.test(url.protocol)) {
    throw new Error(`Not a web address: ${url.protocol}`);
  }
  return url;
}
