import { Injectable } from '@angular/core';
// eslint-disable-next-line @typescript-eslint/no-restricted-imports -- this one place
import { ModalController as IonicModalController } from '@ionic/angular/modal-controller';

/** Opens dialogs. Comes with the first page that has one, where Ionic's own must be there from the launch on. */
@Injectable({ providedIn: 'root' })
export class ModalController extends IonicModalController {}
