import { Component, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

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
  /** The place of the page to be removed. */
  readonly removed = output<number>();

  protected readonly FileType = DocumentFileType;
}
