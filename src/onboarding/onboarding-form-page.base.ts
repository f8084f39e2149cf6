import { DestroyRef, Directive, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslateService } from '@ngx-translate/core';
import type { Observable } from 'rxjs';

import { FormDrafts } from '../app/forms/form-drafts';
import { FormPageBase } from '../app/forms/form-page-base';
import { AppRoute } from '../app/routing/app-route';
import { AppStateService } from '../app/state/app-state.service';
import { newSession, Session } from '../app/state/session';
import { UnhandledError } from '../backoffice/errors';
import { LoggingService } from '../logging/logging.service';
import { OnboardingService } from './onboarding.service';

/** The form of one onboarding task, which leads back to the list of tasks. */
@Directive()
export abstract class OnboardingFormPage extends FormPageBase {
  protected override readonly logger = inject(LoggingService).getLogger('OnboardingFormPage');
  protected readonly appState = inject(AppStateService);
  protected readonly onboarding = inject(OnboardingService);
  private readonly navigation = inject(NavController);
  private readonly translate = inject(TranslateService);
  protected readonly drafts = inject(FormDrafts);
  private readonly destroyRef = inject(DestroyRef);

  private isSent = false;

  protected get session(): Session {
    return this.appState.session.value ?? newSession;
  }

  /** Puts back what the driver had entered before leaving the page, and keeps it when they leave again. */
  protected keepDraft(name: string): void {
    const draft = this.drafts.read<object>(name);
    if (draft) {
      this.form.patchValue(draft);
      this.form.markAsDirty();
    }
    this.destroyRef.onDestroy(() => {
      if (this.isSent) {
        this.drafts.forget(name);
      } else if (this.form.dirty) {
        this.drafts.keep(name, this.form.getRawValue());
      }
    });
  }

  /** The action fails when the fleet refuses: then the page stays, with everything on it. */
  protected async submit(action: (session: Session) => Promise<void>): Promise<void> {
    if (this.form.invalid) {
      this.form.markAllAsTouched();
      await this.alerts.show({ message: 'error.forms.missingRequired' });
      return;
    }
    await this.onConfirm(() => action(this.session), {
      loadingMsg: 'signup.onboarding.loadingMessages.formSubmission',
      onSuccess: () => {
        this.isSent = true;
        void this.navigation.navigateRoot(AppRoute.NewUiOnboardingOverview);
      },
    });
  }

  /** A failure in words for the driver. */
  protected failure(key: string): UnhandledError {
    return new UnhandledError(new Error(key), this.translate.get(key) as Observable<string>);
  }
}
