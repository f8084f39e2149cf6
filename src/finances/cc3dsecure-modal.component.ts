/*
 * Fills a dialog with an iframe for the address in `FinancialService.url`, under a header with a
 * close button. The address is read once, when the component is created, so it has to be set
 * before the dialog opens. The button does not close the dialog itself: it emits on
 * `cc3dsecurePopupDismissed` and leaves the rest to the subscribers.
 */
import { Component, inject } from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { SvgIconComponent } from '../ui/svg-icon.component';
import { FinancialService } from './financial.service';

/** The page on which the bank asks the card holder. */
@Component({
  selector: 'app-cc3dsecure-modal',
  imports: [IonButton, IonButtons, IonHeader, IonTitle, IonToolbar, SvgIconComponent, TranslatePipe],
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-title>
          <span>{{ 'addCard.paymentVerification' | translate }}</span>
        </ion-title>
        <ion-buttons slot="end">
          <ion-button [attr.aria-label]="'common.close' | translate" (click)="onDismissModal()">
            <svg-icon slot="icon-only" name="close" />
          </ion-button>
        </ion-buttons>
      </ion-toolbar>
    </ion-header>
    <iframe [src]="getCC3DSecureURL" [title]="'addCard.paymentVerification' | translate"></iframe>
  `,
  styles: `
    /* Banks design these pages for white paper. */
    iframe {
      flex: 1;
      width: 100%;
      border: 0;
      background: #ffffff;
      color-scheme: light;
    }
  `,
})
export class CC3DSecureModalComponent {
  /**
   * Has to stay above `getCC3DSecureURL`, whose initializer reads it, as fields are initialized
   * from top to bottom.
   */
  private readonly financial = inject(FinancialService);

  /** The payment has made sure that it is a web address. */
  protected readonly getCC3DSecureURL = inject(DomSanitizer).bypassSecurityTrustResourceUrl(
    this.financial.url,
  );

  /**
   * A plain `Subject` keeps no value, so the tap reaches only those who are subscribed at that
   * moment.
   */
  protected onDismissModal(): void {
    this.financial.cc3dsecurePopupDismissed.next(true);
  }
}
