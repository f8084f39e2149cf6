import { Component, computed, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import type { ViewWillEnter, ViewWillLeave } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { Subscription } from 'rxjs';

import { CommonHeaderComponent } from '../app/header/common-header.component';
import { AppRoute } from '../app/routing/app-route';
import { DeviceStoreService } from '../app/state/device-store.service';
import { LoggingService } from '../logging/logging.service';
import { ButtonFooterComponent } from '../ui/button-footer.component';
import { LoadStateComponent } from '../ui/load-state.component';
import { SvgIconComponent } from '../ui/svg-icon.component';
import { DocumentStatusComponent } from './document-status.component';
import { DocumentService } from './document.service';
import { displayDocumentDate } from './model/document-date';
import { arrangeDocuments, DocumentsAndTemplates } from './model/document-list';
import { templateOf, typeLabel } from './model/document-template';
import { expiresSoon } from './model/driver-document';
import type { ShownDocument } from './shown-document';

/** The compliance documents of the driver and the vehicles, and where each stands with the fleet. */
@Component({
  selector: 'app-documents',
  imports: [
    ButtonFooterComponent,
    CommonHeaderComponent,
    DocumentStatusComponent,
    IonButton,
    IonCheckbox,
    IonContent,
    IonFooter,
    LoadStateComponent,
    SvgIconComponent,
    TranslatePipe,
  ],
  templateUrl: './documents.page.html',
  styleUrl: './documents.page.css',
})
export class DocumentsPage implements ViewWillEnter, ViewWillLeave {
  private readonly logger = inject(LoggingService).getLogger('DocumentsPage');
  private readonly documentService = inject(DocumentService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly navigation = inject(NavController);

  protected readonly profile = AppRoute.Profile;
  protected readonly listing = signal<DocumentsAndTemplates | null>(null);
  protected readonly hasFailed = signal(false);
  protected readonly showExpiredDocuments = toSignal(this.deviceStore.showExpiredDocuments);
  private request?: Subscription;

  protected readonly documents = computed<ShownDocument[]>(() => {
    const listing = this.listing();
    return listing
      ? arrangeDocuments(listing, !!this.showExpiredDocuments()).map((document) => {
          const template = templateOf(document, listing.templates);
          const { startMoment, expiryMoment } = document;
          return {
            document,
            label: typeLabel(document, listing.templates),
            start: startMoment && displayDocumentDate(startMoment, template?.startDateTime),
            expiry: expiryMoment && displayDocumentDate(expiryMoment, template?.expiryDateTime),
            expiresSoon: expiresSoon(document),
          };
        })
      : [];
  });

  ionViewWillEnter(): void {
    this.load();
  }

  ionViewWillLeave(): void {
    this.request?.unsubscribe();
  }

  protected load(): void {
    this.hasFailed.set(false);
    this.request = this.documentService.documentsAndTemplates.subscribe({
      next: (listing) => this.listing.set(listing),
      error: (error: unknown) => {
        this.logger.warn('load', error);
        this.hasFailed.set(true);
      },
    });
  }

  protected onShowExpired(show: boolean): void {
    this.deviceStore.setShowExpiredDocuments(show);
  }

  protected async open(shown: ShownDocument): Promise<void> {
    await this.navigation.navigateForward(AppRoute.DocumentItem, { info: shown });
  }

  protected async add(): Promise<void> {
    await this.navigation.navigateForward(AppRoute.AddDocument);
  }
}
