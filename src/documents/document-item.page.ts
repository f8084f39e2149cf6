import { Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { catchError, of } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { CommonHeaderComponent } from '../app/header/common-header.component';
import { AppRoute } from '../app/routing/app-route';
import { ApprovalStatus } from '../backoffice/model/driver-portal';
import { InAppBrowser } from '../platform/in-app-browser';
import { ButtonFooterComponent } from '../ui/button-footer.component';
import { DocImageController } from './doc-image.controller';
import { DocumentFilesComponent } from './document-files.component';
import { DocumentStatusComponent } from './document-status.component';
import { DocumentService } from './document.service';
import { DocumentFile, DocumentFileType, isAVehicleDocument } from './model/driver-document';
import type { ShownDocument } from './shown-document';

/** One stored document with its pages. */
@Component({
  selector: 'app-document-item',
  imports: [
    ButtonFooterComponent,
    CommonHeaderComponent,
    DocumentFilesComponent,
    DocumentStatusComponent,
    IonButton,
    IonContent,
    IonFooter,
    IonSpinner,
    TranslatePipe,
  ],
  templateUrl: './document-item.page.html',
  styleUrl: './document-item.page.css',
})
export class DocumentItemPage {
  private readonly documentService = inject(DocumentService);
  private readonly images = inject(DocImageController);
  private readonly browser = inject(InAppBrowser);
  private readonly alerts = inject(AlertPresenterService);
  private readonly navigation = inject(NavController);

  protected readonly documentList = AppRoute.Documents;
  protected readonly shown = inject(Router).currentNavigation()?.extras.info as ShownDocument | undefined;

  /** Null until it is known which there are. */
  protected readonly files = toSignal(
    this.shown ? this.documentService.readDocumentFiles(this.shown.document) : of(undefined),
    { initialValue: null },
  );

  private readonly hasSeveral = toSignal(
    (this.shown && isAVehicleDocument(this.shown.document)
      ? this.documentService.isSupportingMultiVehicleDocs
      : this.documentService.isSupportingMultiDriverDocs
    ).pipe(catchError(() => of(false))),
  );

  /** Then a new one is stored beside it. */
  protected readonly isDocumentApproved = computed(
    () => this.hasSeveral() && this.shown?.document.fleetValidation?.docStatus === ApprovalStatus.APPROVED,
  );

  protected async onFileNameClick(file: DocumentFile): Promise<void> {
    if (file.fileType === DocumentFileType.PDF) {
      await this.browser.openDocument(file.filePath);
    } else {
      await this.images.present(file);
    }
  }

  protected async onContinue(): Promise<void> {
    if (this.isDocumentApproved()) {
      await this.alerts.show({
        message: 'error.documentCapture.documentIsApproved',
        closesOnJobOffer: true,
      });
    } else {
      await this.navigation.navigateForward(AppRoute.AddDocument, { info: this.shown?.document });
    }
  }
}
