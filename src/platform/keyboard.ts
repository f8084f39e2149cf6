import { inject, Injectable } from '@angular/core';
import { Keyboard, KeyboardInfo, KeyboardResize } from '@capacitor/keyboard';
import { finalize, map, merge, Observable } from 'rxjs';

import { Platform } from './platform';
import { pluginEvents } from './plugin-events';

/** The keyboard on the screen. */
@Injectable({ providedIn: 'root' })
export class ScreenKeyboard {
  private readonly platform = inject(Platform);

  /**
   * How much of an iPhone's page the keyboard covers, in pixels. The phone would otherwise make the page smaller in one
   * jump; whoever listens makes room instead.
   */
  readonly height = new Observable<number>((subscriber) => {
    if (!this.platform.isIos) {
      return;
    }
    void Keyboard.setResizeMode({ mode: KeyboardResize.None });
    const shown = pluginEvents<KeyboardInfo>((report) => Keyboard.addListener('keyboardWillShow', report));
    const hidden = pluginEvents<void>((report) => Keyboard.addListener('keyboardWillHide', report));
    return merge(
      shown.pipe(map(({ keyboardHeight }) => Math.max(keyboardHeight, 0))),
      hidden.pipe(map(() => 0)),
    )
      .pipe(finalize(() => void Keyboard.setResizeMode({ mode: KeyboardResize.Native })))
      .subscribe(subscriber);
  });

  async hide(): Promise<void> {
    if (this.platform.isDevice) {
      await Keyboard.hide().catch(() => undefined);
    }
  }
}
