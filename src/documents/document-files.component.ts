import { Component, inject, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { SvgIconComponent } from '../ui/svg-icon.component';
import { DocumentFile, DocumentFileType } from './model/driver-document';

/** The pages of a document, side by side. A page that could not be had leaves its place empty. */
@Component({
  selector: 'app-document-files',
  imports: [SvgIconComponent, TranslatePipe],
  templateUrl: './document-files.component.html',
  styleUrl: './document-files.component.css',
})
export class DocumentFilesComponent {
  readonly files = input.required<readonly (DocumentFile | undefined)[]>();
  /** A tap opens a page. */
  readonly canOpen = input(false);
  readonly canRemove = input(false);
  readonly opened = output<DocumentFile>();
  /** The driver is sure. */
  readonly removed = output<DocumentFile>();

  private readonly alerts = inject(AlertPresenterService);
  protected readonly FileType = DocumentFileType;

  /** A PDF has no address to open it at before it is stored. */
  protected opens(file: DocumentFile | undefined): file is DocumentFile {
    return this.canOpen() && !!file && !(file.fileType === DocumentFileType.PDF && file.hasADataURI);
  }

  protected async remove(file: DocumentFile): Promise<void> {
    if (
      await this.alerts.confirm({
        message: 'components.documentCapture.addDocument.deleteDocWarning',
      })
    ) {
      this.removed.emit(file);
    }
  }
}
