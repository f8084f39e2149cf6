import { ErrorHandler, inject, Injectable } from '@angular/core';
import { filter, Observable } from 'rxjs';

import { dismissOn } from '../../ui/dismiss-on';
import { injectLazy, untilLoaded } from '../../ui/inject-lazy';
import { AppStateService } from '../state/app-state.service';
import { AlertText, AlertTexts } from './alert-texts.service';
import { giveFocusBack } from './give-focus-back';
import { holdBackButton } from './hold-back-button';
import { layBetweenBars } from './lay-between-bars';
import { releasePageAfterOverlays } from './release-page';

/** What the driver typed, by the names of the inputs. */
export type AlertInputs = Readonly<Record<string, string>>;

export interface AlertAnswer {
  /** Of the button, "backdrop" for a tap beside the alert, "job-offer" when an offer took its place. */
  readonly role?: string;
  readonly inputs: AlertInputs;
}

export interface AlertButton {
  readonly text: AlertText;
  /** "cancel" marks the way out, which the phone's back button takes too. */
  readonly role?: string;
  /** Runs before the alert closes, one at a time. False keeps it open; a failure does not. */
  readonly handler?: (inputs: AlertInputs) => unknown;
}

export interface AlertInput {
  readonly name: string;
  readonly type?: 'text' | 'password' | 'number' | 'tel';
  readonly placeholder?: AlertText;
  readonly value?: string;
}

interface OverlayOptions {
  /** An offer has seconds to be answered: nothing that can wait lies over it. */
  readonly closesOnJobOffer?: boolean;
  /** Closes it with its first value: what it says, or asks, is out of date then. */
  readonly until?: Observable<unknown>;
}

export interface AlertOptions extends OverlayOptions {
  readonly header?: AlertText;
  readonly subHeader?: AlertText;
  readonly message?: AlertText;
  readonly inputs?: readonly AlertInput[];
  /** One to close it when there are none. */
  readonly buttons?: readonly AlertButton[];
  /** A tap beside it doesn't close it. */
  readonly mustAnswer?: boolean;
  /** Lies over messages, too. */
  readonly isUrgent?: boolean;
}

export interface ConfirmationOptions extends OverlayOptions {
  readonly header?: AlertText;
  readonly message?: AlertText;
  readonly no?: AlertText;
  readonly yes?: AlertText;
}

export interface Choice<T> {
  readonly text: AlertText;
  /** Of `assets/svgs/icons`, by its file name. */
  readonly icon?: string;
  readonly value: T;
  /** Asked as the sheet opens, for the look of the choice, and at each tap, which does nothing while it says no. */
  readonly isAvailable?: () => boolean;
}

export interface ChoiceOptions<T> extends OverlayOptions {
  readonly header?: AlertText;
  readonly choices: readonly Choice<T>[];
}

export interface ToastOptions extends Omit<OverlayOptions, 'closesOnJobOffer'> {
  readonly header?: AlertText;
  readonly message: AlertText;
  readonly color?: 'danger' | 'success' | 'warning';
  /** In milliseconds. */
  readonly duration?: number;
  readonly hasCloseButton?: boolean;
  /** "bottom" for what stays for long while the driver has to see the top of the page. */
  readonly position?: 'top' | 'bottom';
  readonly cssClass?: string;
}

/** An alert on the screen. */
export interface OpenAlert {
  readonly closed: Promise<AlertAnswer>;
  close(role?: string): Promise<void>;
  setHeader(text: AlertText): void;
  setMessage(text: AlertText): void;
}

interface Overlay {
  present(): Promise<void>;
  dismiss(data?: unknown, role?: string): Promise<boolean>;
  onDidDismiss(): Promise<unknown>;
}

/** The top layer, where messages are, starts at 100000. */
const aboveMessages = 200_000;

/** Everything that lies over the page for a moment: alerts, questions, sheets to choose from, toasts, loading. */
@Injectable({ providedIn: 'root' })
export class AlertPresenterService {
  private readonly texts = inject(AlertTexts);
  private readonly appState = inject(AppStateService);
  private readonly errors = inject(ErrorHandler);
  private readonly overlays = injectLazy(() =>
    import('./overlay-controllers').then((m) => m.OverlayControllers),
  );

  private readonly toastAt: Partial<Record<'top' | 'bottom', Overlay>> = {};

  constructor() {
    releasePageAfterOverlays();
    holdBackButton();
  }

  /** The first alert may tell that the network is gone: it must not have to load by then. */
  async onReady(): Promise<void> {
    await untilLoaded(this.overlays);
  }

  /** Resolves when the alert is on the screen. */
  async show({
    header,
    subHeader,
    message,
    inputs = [],
    buttons = [{ text: 'common.ok', role: 'cancel' }],
    mustAnswer,
    isUrgent,
    ...options
  }: AlertOptions): Promise<OpenAlert> {
    const run = this.oneAtATime();
    const { alerts } = await this.overlays();
    const alert = await alerts.create({
      header: this.texts.plain(header),
      subHeader: this.texts.plain(subHeader),
      // Its place; the text itself may have bold words.
      message: '',
      inputs: inputs.map((input) => ({ ...input, placeholder: this.texts.plain(input.placeholder) })),
      buttons: buttons.map(({ text, handler, ...button }) => ({
        ...button,
        text: this.texts.plain(text),
        handler: (values: AlertInputs) => run(() => handler?.(values)),
      })),
      backdropDismiss: !mustAnswer,
    });
    if (isUrgent) {
      alert.style.zIndex = String(aboveMessages);
    }
    const setMessage = (text: AlertText) =>
      alert.querySelector('.alert-message')?.replaceChildren(...this.texts.nodes(text));
    if (message) {
      setMessage(message);
    }
    const closed = alert
      .onDidDismiss<{ values?: AlertInputs }>()
      .then(({ role, data }) => ({ role, inputs: data?.values ?? {} }));
    await this.present(alert, options);
    return {
      closed,
      close: async (role) => void (await alert.dismiss(undefined, role)),
      setHeader: (text) => (alert.header = this.texts.plain(text)),
      setMessage,
    };
  }

  /** Resolves when the alert is closed. */
  async ask(options: AlertOptions): Promise<AlertAnswer> {
    return (await this.show(options)).closed;
  }

  /** Whether the driver says yes; closing it in any other way means no. */
  async confirm({
    no = 'common.cancel',
    yes = 'common.ok',
    ...options
  }: ConfirmationOptions): Promise<boolean> {
    const buttons = [
      { text: no, role: 'cancel' },
      { text: yes, role: 'confirm' },
    ];
    return (await this.ask({ ...options, buttons })).role === 'confirm';
  }

  /** A sheet at the bottom; gives the value of the choice, or undefined when the driver makes none. */
  async choose<T>({ header, choices, ...options }: ChoiceOptions<T>): Promise<T | undefined> {
    let chosen: T | undefined;
    const { sheets } = await this.overlays();
    const sheet = await sheets.create({
      header: this.texts.plain(header),
      buttons: [
        ...choices.map(({ text, icon, value, isAvailable = () => true }) => ({
          text: this.texts.plain(text),
          icon: icon && `assets/svgs/icons/${icon}.svg`,
          ...(!isAvailable() && { cssClass: 'unavailable', htmlAttributes: { 'aria-disabled': 'true' } }),
          handler: () => {
            const isChosen = isAvailable();
            chosen = isChosen ? value : undefined;
            return isChosen;
          },
        })),
        { text: this.texts.plain('common.cancel'), role: 'cancel' },
      ],
      mode: 'md',
    });
    // Not only when it is gone: by then the driver may have tapped on, for what was chosen.
    const answered = sheet.onWillDismiss();
    await this.present(sheet, options);
    await answered;
    return chosen;
  }

  /** Resolves when the toast is on the screen, where it takes the place of the last one. */
  async toast({
    header,
    message,
    hasCloseButton,
    until,
    position = 'top',
    ...options
  }: ToastOptions): Promise<void> {
    const { toasts } = await this.overlays();
    const toast = await toasts.create({
      position,
      duration: 3000,
      ...options,
      header: this.texts.plain(header),
      message: this.texts.plain(message),
      buttons: hasCloseButton
        ? [
            {
              icon: 'assets/svgs/icons/close.svg',
              role: 'cancel',
              htmlAttributes: { 'aria-label': this.texts.plain('common.close') },
            },
          ]
        : [],
    });
    void this.toastAt[position]?.dismiss();
    this.toastAt[position] = toast;
    layBetweenBars(toast, toast.onDidDismiss());
    await this.present(toast, { until });
  }

  /**
   * Keeps the driver from tapping anything until the operation that it gives is called. A job offer ends it: a list
   * that never comes is not to lie over the page of the next job.
   */
  async showLoading(message?: AlertText, isOver = () => false): Promise<() => Promise<void>> {
    const { loadings } = await this.overlays();
    const loading = await loadings.create({ message: this.texts.plain(message) });
    if (isOver()) {
      // It would only take the focus from what has come since, and a letter that is typed there.
      loading.remove();
      return () => Promise.resolve();
    }
    // Ionic lays it over everything. What opens later may be a question that the work waits for, or a job offer.
    loading.style.zIndex = String(20_000 + loading.overlayIndex);
    giveFocusBack(loading);
    await this.present(loading, { closesOnJobOffer: true });
    return async () => void (await loading.dismiss());
  }

  /** The work never waits for the screen, which may be off. */
  async whileLoading<T>(message: AlertText | undefined, work: () => Promise<T>): Promise<T> {
    let isOver = false;
    const loading = this.showLoading(message, () => isOver);
    try {
      return await work();
    } finally {
      isOver = true;
      void loading.then((close) => close());
    }
  }

  /** Answers false, as to a tap that does nothing, while earlier work goes on. */
  private oneAtATime(): (work: () => unknown) => Promise<unknown> {
    let isBusy = false;
    return async (work) => {
      if (isBusy) {
        return false;
      }
      isBusy = true;
      try {
        return await work();
      } catch (error) {
        this.errors.handleError(error);
        return true;
      } finally {
        isBusy = false;
      }
    };
  }

  private async present(overlay: Overlay, { closesOnJobOffer, until }: OverlayOptions): Promise<void> {
    const presented = overlay.present();
    if (closesOnJobOffer) {
      dismissOn(this.appState.isOnJobOffer.pipe(filter(Boolean)), overlay, 'job-offer');
    }
    if (until) {
      dismissOn(until, overlay);
    }
    await presented;
  }
}
