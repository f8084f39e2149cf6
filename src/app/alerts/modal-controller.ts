import { Injectable } from '@angular/core';
import { ModalController as IonicModalController } from '@ionic/angular/modal-controller';

/** Opens dialogs. Comes with the first page that has one, where Ionic's own must be there from the launch on. */
@Injectable({ providedIn: 'root' })
export class ModalController extends IonicModalController {}
