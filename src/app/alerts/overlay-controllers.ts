import { inject, Injectable } from '@angular/core';
import { ActionSheetController } from '@ionic/angular/action-sheet-controller';
import { AlertController } from '@ionic/angular/alert-controller';
import { LoadingController } from '@ionic/angular/loading-controller';
import { ToastController } from '@ionic/angular/toast-controller';

import { callForHelpBesideOverlays } from './call-for-help';
import { holdBackButton } from './hold-back-button';
import { NoticePresenterService } from './notice-presenter.service';
import { releasePageAfterOverlays } from './release-page';

/** What Ionic lays over a page, and the phone over other apps, in one piece that loads after the first screen. */
@Injectable({ providedIn: 'root' })
export class OverlayControllers {
  readonly alerts = inject(AlertController);
  readonly sheets = inject(ActionSheetController);
  readonly toasts = inject(ToastController);
  readonly loadings = inject(LoadingController);
  readonly notices = inject(NoticePresenterService);

  constructor() {
    releasePageAfterOverlays();
    holdBackButton();
    callForHelpBesideOverlays();
  }
}
