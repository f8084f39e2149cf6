import { ErrorHandler, inject, Injectable } from '@angular/core';
import { BehaviorSubject, filter, NEVER, Observable, race, take, takeUntil, timer } from 'rxjs';

import { injectLazy, untilLoaded } from '../../ui/inject-lazy';
import { firstValue } from '../../ui/streams';
import { AppStateService } from '../state/app-state.service';
import { DeviceStoreService } from '../state/device-store.service';
import { AlertText, AlertTexts } from './alert-texts.service';
import { giveFocusBack } from './give-focus-back';
import { layBetweenBars } from './lay-between-bars';
import { Overlay, OverlayOptions, OverlayPresenterService } from './overlay-presenter.service';

/** An alert has closed by then, in milliseconds. */
const closingTime = 500;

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
  readonly htmlAttributes?: Readonly<Record<string, string>>;
}

export interface AlertInput {
  readonly name: string;
  readonly type?: 'text' | 'password' | 'number' | 'tel';
  readonly placeholder?: AlertText;
  readonly value?: string;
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
  /** While another app is on the screen, a notice tells it at once: the alert appears when the driver is back. */
  readonly hasNotice?: boolean;
}

export interface ConfirmationOptions
  extends OverlayOptions, Pick<AlertOptions, 'header' | 'message' | 'mustAnswer'> {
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

export interface ToastOptions extends Pick<OverlayOptions, 'isUrgent'> {
  /**
   * Closes it with its first value. A toast that has this shows again after an offer, as long as it is true; any other
   * would be taken for a word about that offer.
   */
  readonly until?: Observable<unknown>;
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

/**
 * Everything that lies over the page for a moment: alerts, questions, sheets to choose from, toasts, loading. An offer
 * has seconds to be answered: all of this waits until it is gone.
 */
@Injectable({ providedIn: 'root' })
export class AlertPresenterService {
  private readonly texts = inject(AlertTexts);
  private readonly appState = inject(AppStateService);
  private readonly jobHandover = inject(DeviceStoreService).jobHandover;
  private readonly errors = inject(ErrorHandler);
  private readonly presenter = inject(OverlayPresenterService);
  private readonly overlays = injectLazy(() =>
    import('./overlay-controllers').then((m) => m.OverlayControllers),
  );

  private readonly toastAt: Partial<Record<'top' | 'bottom', Overlay>> = {};
  /** By their texts, each from the call on that asks it. */
  private readonly openQuestions = new Set<string>();

  /** The first alert may tell that the network is gone: it must not have to load by then. */
  async onReady(): Promise<void> {
    await untilLoaded(this.overlays);
  }

  /** Resolves when the alert is on the screen, or not wanted any more. */
  async show({
    header,
    subHeader,
    message,
    inputs = [],
    buttons = [{ text: 'common.ok', role: 'cancel' }],
    mustAnswer,
    hasNotice,
    ...options
  }: AlertOptions): Promise<OpenAlert> {
    const run = this.oneAtATime();
    const { alerts, notices } = await this.overlays();
    if (hasNotice) {
      notices.present('ERROR', message ?? '', header);
    }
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
    const setMessage = (text: AlertText) =>
      alert.querySelector('.alert-message')?.replaceChildren(...this.texts.nodes(text));
    if (message) {
      setMessage(message);
    }
    const gone = alert.onDidDismiss();
    const closed = alert.onWillDismiss<{ values?: AlertInputs }>().then(async ({ role, data }) => {
      // Behind another app it never goes, and an emergency would wait.
      await firstValue(race(gone, timer(closingTime)));
      return { role, inputs: data?.values ?? {} };
    });
    const dropped = await this.presenter.present(alert, options);
    return {
      closed: dropped ? Promise.resolve({ ...dropped, inputs: {} }) : closed,
      close: async (role) => void (await alert.dismiss(undefined, role)),
      setHeader: (text) => (alert.header = this.texts.plain(text)),
      setMessage,
    };
  }

  /** Resolves when the alert is closed; at once, as if the driver had cancelled it, while the same one is open. */
  ask(options: AlertOptions): Promise<AlertAnswer> {
    const { header, subHeader, message, buttons = [] } = options;
    return this.askOnce(
      [header, subHeader, message, ...buttons.map(({ text }) => text)],
      async () => (await this.show(options)).closed,
      { role: 'cancel', inputs: {} },
    );
  }

  /** Whether the driver says yes; closing it in any other way means no. A job offer closes it. */
  async confirm({
    no = 'common.cancel',
    yes = 'common.ok',
    closesOnJobOffer = true,
    ...options
  }: ConfirmationOptions): Promise<boolean> {
    const buttons = [
      { text: no, role: 'cancel' },
      { text: yes, role: 'confirm' },
    ];
    return (await this.ask({ ...options, buttons, closesOnJobOffer })).role === 'confirm';
  }

  /** A sheet at the bottom; gives the value of the choice, or undefined when the driver makes none. A job offer closes it. */
  choose<T>(options: ChoiceOptions<T>): Promise<T | undefined> {
    const texts = [options.header, ...options.choices.map(({ text }) => text)];
    return this.askOnce(texts, () => this.offerChoices(options), undefined);
  }

  private async offerChoices<T>({
    header,
    choices,
    closesOnJobOffer = true,
    ...options
  }: ChoiceOptions<T>): Promise<T | undefined> {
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
    if (!(await this.presenter.present(sheet, { ...options, closesOnJobOffer }))) {
      await answered;
    }
    return chosen;
  }

  /** Resolves when the toast is on the screen, where it takes the place of the last one. */
  async toast(options: ToastOptions): Promise<void> {
    const { header, message, hasCloseButton, until, isUrgent, position = 'top', ...others } = options;
    const { toasts } = await this.overlays();
    const toast = await toasts.create({
      position,
      duration: 3000,
      ...others,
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
    await this.presenter.present(toast, { until, isUrgent }, () => {
      void this.toastAt[position]?.dismiss();
      this.toastAt[position] = toast;
      layBetweenBars(toast, toast.onDidDismiss());
      // Else it would lie over the offer.
      (isUrgent ? NEVER : this.appState.hasOffer)
        .pipe(filter(Boolean), take(1), takeUntil(toast.onWillDismiss()))
        .subscribe(() => {
          void toast.dismiss();
          if (until) {
            void this.toast(options);
          }
        });
    });
  }

  /** Keeps the driver from tapping anything until the operation that it gives is called, or the driver's job is gone. */
  showLoading(message?: AlertText): () => void {
    const isOver = new BehaviorSubject(false);
    const { session } = this.appState;
    const token = session.value?.jwt;
    this.jobHandover
      .pipe(
        // A login goes on when it finds the driver's job, or hides another's.
        filter(() => session.value?.jwt === token),
        takeUntil(isOver.pipe(filter(Boolean))),
      )
      .subscribe(() => isOver.next(true));
    void this.presentLoading(message, isOver.pipe(filter(Boolean)));
    return () => isOver.next(true);
  }

  /** The work never waits for the screen, which may be off. */
  async whileLoading<T>(message: AlertText | undefined, work: () => Promise<T>): Promise<T> {
    const end = this.showLoading(message);
    try {
      return await work();
    } finally {
      end();
    }
  }

  private async presentLoading(message: AlertText | undefined, until: Observable<unknown>): Promise<void> {
    const { loadings } = await this.overlays();
    const loading = await loadings.create({ message: this.texts.plain(message) });
    // Ionic lays it over everything. What opens later may be a question that the work waits for, or a job offer.
    loading.style.zIndex = String(20_000 + loading.overlayIndex);
    await this.presenter.present(loading, { until }, () => giveFocusBack(loading));
  }

  /** However often the driver taps: whoever asks again gets what changes nothing. */
  private async askOnce<T>(texts: readonly unknown[], ask: () => Promise<T>, otherwise: T): Promise<T> {
    const question = JSON.stringify(texts);
    if (this.openQuestions.has(question)) {
      return otherwise;
    }
    this.openQuestions.add(question);
    try {
      return await ask();
    } finally {
      this.openQuestions.delete(question);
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
}
