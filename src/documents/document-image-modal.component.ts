import { Component, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { SvgIconComponent } from '../ui/svg-icon.component';
import type { DocumentFile } from './model/driver-document';

@Component({
  selector: 'app-document-image-modal',
  imports: [
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonTitle,
    IonToolbar,
    SvgIconComponent,
    TranslatePipe,
  ],
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-title
          ><span>{{ file().fileName }}</span></ion-title
        >
        <ion-buttons slot="end">
          <ion-button [attr.aria-label]="'common.close' | translate" (click)="onDismissModal()">
            <svg-icon slot="icon-only" name="close" />
          </ion-button>
        </ion-buttons>
      </ion-toolbar>
    </ion-header>
    <ion-content [scrollY]="false">
      <img [alt]="file().fileName" [src]="file().filePath" />
    </ion-content>
  `,
  styles: `
    img {
      width: 100%;
      height: 100%;
      object-fit: contain;
    }
  `,
})
export class DocumentImageModalComponent {
  readonly file = input.required<DocumentFile>();

  private readonly dialog = inject(IonModalToken);

  protected onDismissModal(): void {
    void this.dialog.dismiss();
  }
}
