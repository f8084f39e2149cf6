import { inject, Injectable } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { Subject } from 'rxjs';

import { AppRoute } from '../app/routing/app-route';
import type { DocumentFile } from '../documents/model/driver-document';
import { firstValue } from '../ui/streams';
import type { PageDesk } from './page-desk';
import { WorkerDesk } from './worker-desk';

/** Has the driver straighten a captured picture on a page of its own. */
@Injectable({ providedIn: 'root' })
export class CustomiseDocumentService {
  private readonly navigation = inject(NavController);
  private readonly answers = new Subject<DocumentFile | null>();

  private desk?: WorkerDesk<PageDesk>;

  /** What the open page is for. It stays in memory: a browser's history would keep it for good. */
  fileToUpload?: DocumentFile;

  /**
   * Opens the page over the present one, which stays as it is. Resolves when the driver is back there: with the picture
   * as it is to be used, or with null when there is none.
   */
  async customise(file: DocumentFile): Promise<DocumentFile | null> {
    this.fileToUpload = file;
    const answer = firstValue(this.answers);
    const isOpen = await this.navigation.navigateForward(AppRoute.CustomiseDocument);
    return isOpen ? answer : null;
  }

  /** Its image library takes a phone seconds to load, so it serves all pictures until the driver is done with them. */
  get pages(): WorkerDesk<PageDesk> {
    if (this.desk?.hasFailed) {
      this.release();
    }
    this.desk ??= new WorkerDesk(new Worker(new URL('./page.worker', import.meta.url), { type: 'module' }));
    return this.desk;
  }

  /** For the page on which documents are added, as it closes. */
  release(): void {
    this.desk?.close();
    this.desk = undefined;
  }

  /** The page is closed. */
  finish(file: DocumentFile | null): void {
    this.fileToUpload = undefined;
    this.answers.next(file);
  }
}
