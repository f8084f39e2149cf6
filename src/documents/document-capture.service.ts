import { inject, Injectable } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { Observable } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { UnhandledError } from '../backoffice/errors';
import { LoggingService } from '../logging/logging.service';
import { PageCamera } from '../platform/page-camera';
import { CapturedDocument, DocumentCapture } from '../ui/document-capture';
import { DocumentFile, DocumentFileType } from './model/driver-document';

/** Gets the pages of documents from the phone. */
@Injectable({ providedIn: 'root' })
export class DocumentCaptureService extends DocumentCapture {
  private readonly logger = inject(LoggingService).getLogger('DocumentCaptureService');
  private readonly translate = inject(TranslateService);
  private readonly alerts = inject(AlertPresenterService);
  private readonly camera = inject(PageCamera);

  /** Never settles when the driver cancels. Fails, with words for the driver, when the phone gives no picture. */
  async selectDocument(
    imageNumber: number,
    _files: readonly CapturedDocument[] = [],
    imagesOnly = false,
  ): Promise<DocumentFile> {
    const capture = await this.alerts.choose<() => Promise<Blob | undefined>>({
      header: 'components.documentCapture.header',
      choices: [
        { text: 'components.documentCapture.photo', value: () => this.camera.takePhoto() },
        { text: 'components.documentCapture.gallery', value: () => this.camera.choosePhoto() },
        ...(imagesOnly
          ? []
          : [
              {
                text: 'components.documentCapture.document',
                value: () => this.camera.chooseFile('application/pdf'),
              },
            ]),
      ],
    });
    const content = await this.attempt(capture);
    if (!content) {
      return new Promise<never>(() => undefined);
    }
    return {
      fileName: content instanceof File ? content.name : `image${imageNumber}`,
      fileType: content.type === 'application/pdf' ? DocumentFileType.PDF : DocumentFileType.IMAGE,
      mediaType: content.type,
      filePath: await toDataAddress(content),
      hasADataURI: true,
      fileSize: content.size,
    };
  }

  private async attempt(capture: (() => Promise<Blob | undefined>) | undefined): Promise<Blob | undefined> {
    try {
      return await capture?.();
    } catch (error) {
      this.logger.warn('selectDocument', error);
      // Mostly the driver has not let the app use them.
      throw new UnhandledError(
        error,
        this.translate.get('error.documentCapture.noAccess') as Observable<string>,
      );
    }
  }
}

function toDataAddress(content: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(reader.error ?? new Error('The file cannot be read'));
    reader.readAsDataURL(content);
  });
}
