/*
 * Lets a driver switch automatic bidding and set its radius, in the unit of the driver. read()
 * supplies the stored property and fill() turns its metres into form values and limits. Saving
 * goes the other way: the form becomes metres, the fleet's setting is written first, and only then
 * is a running shift told. Whether the mode can be switched at all follows from the least radius,
 * and both filling and saving depend on it.
 */
import { Component, inject, signal } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { Observable } from 'rxjs';

import { FormFrameComponent } from '../app/forms/form-frame.component';
import { LoggingService } from '../logging/logging.service';
import { AutoBidService } from '../signon/auto-bid.service';
import { DriverPropertiesService } from '../signon/driver-properties.service';
import type { AutoBidProperty } from '../signon/model/driver-properties';
import { InputFieldComponent } from '../ui/input-field.component';
import { LoadStateComponent } from '../ui/load-state.component';
import { LocaleDistanceService } from '../ui/locale-distance.service';
import { radiusBetween, RadiusLimit, toRadius } from './model/auto-bid-radius';
import { SettingsFormPageBase } from './settings-form-page.base';

/** Within which distance the app bids for jobs by itself. */
@Component({
  selector: 'app-auto-bid',
  imports: [
    FormFrameComponent,
    InputFieldComponent,
    IonItem,
    IonList,
    IonToggle,
    LoadStateComponent,
    ReactiveFormsModule,
    TranslatePipe,
  ],
  templateUrl: './auto-bid.page.html',
  styleUrls: ['../app/forms/form-page.css', '../ui/hint.css', './settings-form.css'],
  styles: `
    .radius {
      display: flex;
      gap: var(--app-space-3);
      align-items: center;
    }

    input-field {
      flex: 1;
      min-width: 0;
    }
  `,
})
export class AutoBidPage extends SettingsFormPageBase<AutoBidProperty> {
  override readonly form = new FormGroup({
    enableAutoBidRadiusMode: new FormControl<boolean | null>(null, Validators.required),
    /** In the driver's unit. */
    radius: new FormControl<string | null>(null),
  });

  protected override readonly detail = this.form.controls.radius;
  protected override readonly logger = inject(LoggingService).getLogger('AutoBidPage');
  private readonly driverProperties = inject(DriverPropertiesService);
  private readonly autoBid = inject(AutoBidService);
  private readonly distances = inject(LocaleDistanceService);
  private readonly translate = inject(TranslateService);

  /**
   * True from the start until fill() has run, also when there is no property to show.
   */
  protected readonly inProgress = signal(true);
  /** A fleet with a least radius has all its drivers bid. */
  protected readonly canSetEnableMode = signal(false);
  protected readonly localizedUnit = this.distances.localizedUnit;

  /**
   * Gives the key and the parameters of the message for a radius out of range, or undefined when
   * the range is kept.
   */
  protected rangeError(): { key: string; params: object } | undefined {
    this.formEvents();
    // A control without errors has null here, on which the search below would fail.
    const errors = this.form.controls.radius.errors ?? {};
    const name = ['minRadiusExceeded', 'maxRadiusExceeded'].find((rule) => rule in errors);
    const unit = this.translate.instant(this.localizedUnit) as string;
    return name === undefined
      ? undefined
      : {
          key: `settings.autoBid.validation.${name}`,
          params: { ...(errors[name] as RadiusLimit), unit },
        };
  }

  async updateAutoBidRadiusSettings(): Promise<void> {
    // Nothing was changed since the form was filled, so there is nothing to save.
    if (this.form.pristine) {
      return;
    }
    const isOn = this.isModeEnabled;
    // The raw value also includes the radius when its control is disabled.
    const radius = toRadius(this.form.getRawValue().radius);
    // Switched off is stored as 0 metres. The conversion gives kilometres, so a radius of 5 km
    // becomes 5000.
    const metres = isOn ? 1000 * this.distances.convertFromLocalizedDistance(radius) : 0;
    await this.onConfirm(() => this.driverProperties.setAutoBid(isOn, metres), {
      loadingMsg: 'settings.autoBid.loadingMessage',
      onSuccess: () => this.onSaved(metres),
    });
  }

  /**
   * Resets both signals first, so that nothing of an earlier property shows while the new one is
   * awaited.
   */
  protected override read(): Observable<AutoBidProperty | undefined> {
    this.inProgress.set(true);
    this.canSetEnableMode.set(false);
    return this.driverProperties.autoBid;
  }

  /**
   * Where the driver cannot switch the mode, it counts as on whatever the toggle holds.
   */
  private get isModeEnabled(): boolean {
    return !this.canSetEnableMode() || !!this.form.controls.enableAutoBidRadiusMode.value;
  }

  protected override fill(property: AutoBidProperty | undefined): void {
    const { enableAutoBidRadiusMode, radius } = this.form.controls;
    if (property) {
      // The services count in metres and the conversion in kilometres: 5000 metres go in as 5. A
      // missing radius counts as 0.
      const [min, max, current] = [property.minRadius, property.maxRadius, property.radius || 0].map(
        (metres) => this.distances.convertToLocalizedDistance(metres / 1000),
      );
      // Has to come before isModeEnabled is read below, which depends on it.
      this.canSetEnableMode.set(min === 0);
      // Setting validators checks nothing yet; setValue() on the next line then checks the radius
      // against the new limits.
      radius.setValidators(radiusBetween(min, max));
      // A radius of 0 leaves the field empty instead of showing 0.
      radius.setValue(property.radius > 0 ? String(current) : null);
      enableAutoBidRadiusMode.setValue(property.isActive);
      this.onChanges(this.isModeEnabled);
    }
    // Makes the filled values the saved state, against which updateAutoBidRadiusSettings() decides
    // whether there is anything to do.
    this.form.markAsPristine();
    this.inProgress.set(false);
  }

  /** The fleet has the setting; a shift that is on has to hear of it too. Until it has, the driver can save again. */
  private async onSaved(metres: number): Promise<void> {
    try {
      if (this.isSignedOn.value) {
        // Also sent with 0 metres, so that a running shift hears that the mode is off.
        await this.autoBid.sendAutoBidRequest(metres);
      }
    } catch (error) {
      this.logger.warn('onSaved', error);
      await this.errorAlerts.showToast();
      return;
    }
    await this.goBack(this.settings);
  }
}
