import {
  ApplicationRef,
  createComponent,
  EnvironmentInjector,
  inject,
  Injectable,
  Type,
} from '@angular/core';
import { filter } from 'rxjs';

import { dismissOn } from '../../ui/dismiss-on';
import { AppStateService } from '../state/app-state.service';
import { TopDialogComponent } from './top-dialog.component';

/**
 * How a dialog was closed: "backdrop" for a tap beside it or the back button, "logout" when the login ended, else what
 * its content says.
 */
export interface TopDialogResult {
  readonly role?: string;
  readonly data?: unknown;
}

/** Is closed, and tells of it, as Ionic's dialogs. */
export interface TopDialog {
  dismiss(data?: unknown, role?: string): Promise<unknown>;
  onDidDismiss(): Promise<TopDialogResult>;
}

/** Above Ionic's overlays, whose numbers start at 20000 and for toasts at 60000, and each above the last. */
const lowestLevel = 100_000;
/** The back button is Ionic's own event: whoever registers with the highest priority has the press. */
const backButtonPriority = 200;

type BackButtonEvent = CustomEvent<{ register(priority: number, handler: () => void): void }>;

/**
 * Opens dialogs above all others: what cannot wait for the driver to close an alert or a sheet. They take no focus, for
 * the driver may be typing, and end with the login.
 */
@Injectable({ providedIn: 'root' })
export class TopLayerService {
  private readonly app = inject(ApplicationRef);
  private readonly environmentInjector = inject(EnvironmentInjector);
  private readonly appState = inject(AppStateService);
  private readonly open: TopDialog[] = [];

  constructor() {
    document.addEventListener('ionBackButton', (event) => {
      const top = this.open.at(-1);
      if (top) {
        (event as BackButtonEvent).detail.register(
          backButtonPriority,
          () => void top.dismiss(undefined, 'backdrop'),
        );
      }
    });
  }

  /** The component also gets an input `dismiss`, which closes the dialog. */
  present(component: Type<unknown>, inputs: Record<string, unknown>, label = ''): TopDialog {
    let close: (result: TopDialogResult) => void = () => undefined;
    const closed = new Promise<TopDialogResult>((resolve) => (close = resolve));
    const dialog: TopDialog = {
      dismiss: (data, role) => {
        close({ data, role });
        return closed;
      },
      onDidDismiss: () => closed,
    };
    const frame = createComponent(TopDialogComponent, { environmentInjector: this.environmentInjector });
    frame.setInput('component', component);
    frame.setInput('inputs', inputs);
    frame.setInput('label', label);
    frame.setInput('dismiss', dialog.dismiss);
    const element = frame.location.nativeElement as HTMLElement;
    element.style.setProperty('--app-top-layer', String(lowestLevel + this.open.length));
    this.app.attachView(frame.hostView);
    // Where Ionic's overlays are: elsewhere, none of them could ever lie over it.
    (document.querySelector('ion-app') ?? document.body).append(element);
    this.open.push(dialog);
    dismissOn(this.appState.isLoggedOn.pipe(filter((isOn) => !isOn)), dialog, 'logout');
    void closed.then(() => {
      this.open.splice(this.open.indexOf(dialog), 1);
      // As Ionic's do.
      element.dispatchEvent(new Event('willDismiss'));
      frame.destroy();
    });
    return dialog;
  }
}
