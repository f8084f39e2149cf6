import { Component, computed, DestroyRef, inject, viewChild } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';

import { CommonHeaderComponent } from '../app/header/common-header.component';
import { ButtonFooterComponent } from '../ui/button-footer.component';
import { InputFieldComponent } from '../ui/input-field.component';
import { PluralPipe } from '../ui/plural.pipe';
import { SvgIconComponent } from '../ui/svg-icon.component';
import { watchControl } from '../ui/watch-control';
import { SignaturePadComponent } from './signature-pad.component';
import { Signature, SignatureService } from './signature.service';

/** Here the customer signs; for parcels, with a name and what was handed over. */
@Component({
  selector: 'app-signature',
  imports: [
    ButtonFooterComponent,
    CommonHeaderComponent,
    InputFieldComponent,
    IonButton,
    IonContent,
    IonFooter,
    PluralPipe,
    ReactiveFormsModule,
    SignaturePadComponent,
    SvgIconComponent,
    TranslatePipe,
  ],
  templateUrl: './signature.page.html',
  styleUrl: './signature.page.css',
})
export class SignaturePage {
  private readonly signatures = inject(SignatureService);
  private readonly navigation = inject(NavController);
  private readonly pad = viewChild.required(SignaturePadComponent);

  protected readonly receipt = this.signatures.receipt;
  protected readonly form = new FormGroup({
    name: new FormControl(this.receipt?.defaultName ?? '', { nonNullable: true }),
  });
  private readonly formEvents = watchControl(() => this.form);

  protected readonly canConfirm = computed(() => {
    this.formEvents();
    return !this.pad().isEmpty() && (!this.receipt || this.name !== '');
  });

  private signature: Signature | null = null;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.signatures.finishSignature(this.signature));
  }

  protected clear(): void {
    this.pad().clear();
  }

  protected onConfirm(): void {
    this.signature = {
      signData: this.pad().toPicture(),
      ...(this.receipt && { name: this.name }),
    };
    void this.navigation.pop();
  }

  private get name(): string {
    return this.form.getRawValue().name.trim();
  }
}
