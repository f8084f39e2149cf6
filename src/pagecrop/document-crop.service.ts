import { inject, Injectable, OnDestroy } from '@angular/core';

import { CustomiseDocumentService } from './customise-document.service';
import type { Corners, Size } from './model/quadrilateral';
import type { PictureDesk, Preview } from './picture-desk';
import { WorkerDesk } from './worker-desk';

/** A page is found as well on a small picture, and much sooner. */
const searchLength = 1000;

/** Works on the photograph of the page that provides this. Corners are places on it as the driver sees it. */
@Injectable()
export class DocumentCropService implements OnDestroy {
  private readonly customising = inject(CustomiseDocumentService);
  readonly picture = new WorkerDesk<PictureDesk>(
    new Worker(new URL('./picture.worker', import.meta.url), { type: 'module' }),
  );

  ngOnDestroy(): void {
    this.picture.close();
  }

  loadImageLibrary(): Promise<void> {
    return this.customising.pages.call('load');
  }

  async findCorners(turns: number, size: Size): Promise<Corners> {
    return this.customising.pages.call(
      'findCorners',
      await this.picture.call('copy', turns, searchLength),
      size,
    );
  }

  /** Makes what lies between the corners the whole picture. */
  async straighten(turns: number, corners: Corners, shape: number): Promise<Preview> {
    const picture = await this.picture.call('copy', turns);
    return this.picture.call(
      'replace',
      await this.customising.pages.call('straighten', picture, corners, shape),
    );
  }
}
