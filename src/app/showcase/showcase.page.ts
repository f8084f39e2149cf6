/*
 * Feeds a gallery of widgets with sample data and lets the address steer it. The query parameters
 * become one signal; the view and the texts are computed from it, and an effect carries theme,
 * font size and language over to the document, so a changed address takes hold without a reload.
 * Two form groups supply the fields: one filled in and valid from the start, the other a mix of
 * empty, invalid and preset values. The handlers at the end play through a slow success, a
 * failure, a toast and a choice, using the inherited `onConfirm` and `alerts`.
 */
import { Component, computed, effect, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { NonNullableFormBuilder, ReactiveFormsModule, Validators } from '@angular/forms';
import { ActivatedRoute } from '@angular/router';
import { IonBackButton } from '@ionic/angular/ion-back-button';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslateService } from '@ngx-translate/core';
import { delay, of, throwError } from 'rxjs';

import { ButtonFooterComponent } from '../../ui/button-footer.component';
import { CalendarTimePipe } from '../../ui/calendar-time.pipe';
import { CardPageTemplateComponent } from '../../ui/card-page-template.component';
import { DurationPipe } from '../../ui/duration.pipe';
import { InputFieldComponent } from '../../ui/input-field.component';
import { StopListItemComponent } from '../../ui/stop-list-item.component';
import { SvgIconComponent } from '../../ui/svg-icon.component';
import { TolvexButtonComponent } from '../../ui/tolvex-button.component';
import { TolvexCheckboxComponent } from '../../ui/tolvex-checkbox.component';
import { TolvexSelectFieldComponent } from '../../ui/tolvex-select-field.component';
import { FormPageBase } from '../forms/form-page-base';
import { IonicShowcaseComponent } from './ionic-showcase.component';
import { sampleStops, sampleTexts } from './sample-texts';

/**
 * Every widget in every state, for development builds. The address chooses what is shown (the widgets, "form",
 * "job" or "ionic") and how: /showcase?view=form&theme=dark&font=24&lang=de
 */
@Component({
  selector: 'app-showcase',
  imports: [
    ButtonFooterComponent,
    CalendarTimePipe,
    CardPageTemplateComponent,
    DurationPipe,
    InputFieldComponent,
    IonBackButton,
    IonBadge,
    IonButton,
    IonButtons,
    IonCard,
    IonCardContent,
    IonContent,
    IonFooter,
    IonHeader,
    IonInput,
    IonItem,
    IonLabel,
    IonList,
    IonListHeader,
    IonSegment,
    IonSegmentButton,
    IonTitle,
    IonToggle,
    IonToolbar,
    IonicShowcaseComponent,
    ReactiveFormsModule,
    StopListItemComponent,
    SvgIconComponent,
    TolvexButtonComponent,
    TolvexCheckboxComponent,
    TolvexSelectFieldComponent,
  ],
  templateUrl: './showcase.page.html',
  styleUrl: './showcase.page.css',
})
export class ShowcasePage extends FormPageBase {
  /**
   * Typed as possibly undefined, since a signal made from a stream has no value before the first
   * emission. Hence the `?.` and the default wherever it is read.
   */
  private readonly query = toSignal(inject(ActivatedRoute).queryParamMap);

  protected readonly view = computed(() => this.query()?.get('view') ?? 'widgets');
  /**
   * Just `de` selects German; a missing or any other language gets the English samples.
   */
  protected readonly texts = computed(() => sampleTexts[this.query()?.get('lang') === 'de' ? 'de' : 'en']);
  protected readonly stops = sampleStops;
  protected readonly icons = sampleIcons;
  /**
   * Five past three in the afternoon of the current day, local time. `setHours` returns
   * milliseconds, so this is a number and not a Date.
   */
  protected readonly today = new Date().setHours(15, 5);
  protected readonly authorities = signal([
    { value: '1', displayValue: 'Northern Counties Licensing Authority' },
    { value: '2', displayValue: 'Harbour City Council' },
  ]);

  /**
   * Has to stand above the two groups: class fields are set from top to bottom, and both groups
   * are built with it. For the same reason `today` comes before `startTime` uses it.
   */
  private readonly forms = inject(NonNullableFormBuilder);

  readonly form = this.forms.group({
    phone: ['07700 900123', Validators.required],
    password: ['s3cret horse', Validators.required],
    remember: true,
  });

  /**
   * `startTime` is written in UTC: where the clock is two hours ahead, 15:05 becomes 13:05Z.
   * `emptyAuthority` and `wrong` are both required and empty, but only `wrong` is marked as
   * touched below.
   */
  protected readonly fields = this.forms.group({
    empty: '',
    wrong: ['', Validators.required],
    fixed: 'Harbour Cars Ltd',
    registration: ['AB12 CDE', Validators.required],
    birthday: '',
    startTime: new Date(this.today).toISOString(),
    document: '',
    authority: [2, Validators.required],
    emptyAuthority: ['', Validators.required],
    forget: false,
  });

  constructor() {
    super();
    const translate = inject(TranslateService);
    // Runs again whenever the query changes. Each setting has a default, so a parameter that is
    // taken out of the address falls back to light, 16px or English instead of keeping its last
    // value.
    effect(() => {
      const query = this.query();
      document.body.classList.toggle('dark', query?.get('theme') === 'dark');
      document.documentElement.style.fontSize = `${query?.get('font') ?? 16}px`;
      // The assignment hands the same code to the document and to the translations, so the two
      // can't differ.
      translate.use((document.documentElement.lang = query?.get('lang') ?? 'en'));
    });
    // As if the driver had been in the field and left it empty: invalid alone would not set it
    // apart from `emptyAuthority`.
    this.fields.controls.wrong.markAsTouched();
  }

  protected succeed(): void {
    // Emits once after two seconds and completes, which leaves time to look at the waiting
    // message. The work is passed as a function, so the stream is not created before it is called.
    void this.onConfirm(() => of(undefined).pipe(delay(2000)), {
      loadingMsg: { text: this.texts().waiting },
    });
  }

  protected fail(): void {
    // Fails as soon as it is subscribed to, with the plain text itself as the error and not an
    // Error object.
    void this.onConfirm(() => throwError(() => this.texts().failure), {
      customErrorButton: { text: { text: this.texts().otherWay } },
    });
  }

  protected toast(): void {
    const { title, failure } = this.texts();
    void this.alerts.toast({ header: { text: title }, message: { text: failure }, color: 'danger' });
  }

  protected sheet(): void {
    // `document` is a sample text here and hides the browser's global of that name within this
    // method.
    const { document, quiet, otherWay } = this.texts();
    // Each text serves as label and value alike. What gets chosen is dropped.
    void this.alerts.choose({
      header: { text: document },
      choices: [quiet, otherWay].map((text) => ({ text: { text }, value: text })),
    });
  }
}

/**
 * Split at single spaces: `pin cash` gives `pin` and `cash`, while a doubled space would add an
 * empty name. It may stand below the class because the field reads it only when a page is created.
 */
const sampleIcons =
  'hamburger-menu arrow-back navigate phone message queue car passenger pin cash card user meter clock warning check close'.split(
    ' ',
  );
