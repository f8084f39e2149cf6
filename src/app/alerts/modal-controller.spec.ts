import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideIonicAngular } from '@ionic/angular/provide';

import { AppStateService } from '../state/app-state.service';
import { ModalController } from './modal-controller';

@Component({ template: '' })
class Question {}

it('asks nothing over an offer, but shows the offer itself at once', async () => {
  TestBed.configureTestingModule({ providers: [provideIonicAngular()] });
  const appState = TestBed.inject(AppStateService);
  const modals = TestBed.inject(ModalController);
  appState.setIsOnFojOffer(7);
  const question = modals.create({ component: Question });
  const offer = await modals.create({ component: Question, isMadeAtOnce: true });
  expect(document.querySelectorAll('ion-modal')).toHaveLength(1);
  appState.setIsOnFojOffer(0);
  const dialogs = [offer, await question];
  expect(document.querySelectorAll('ion-modal')).toHaveLength(2);
  dialogs.forEach((dialog) => dialog.remove());
});
