import { TestBed } from '@angular/core/testing';
import { provideIonicAngular } from '@ionic/angular/provide';
import { provideTranslateService } from '@ngx-translate/core';

import type { ActiveJob } from '../../jobs/model/active-job';
import { AppStateService } from '../state/app-state.service';
import { DeviceStoreService } from '../state/device-store.service';
import { NpsSurveyModalService } from './nps-survey-modal.service';
import { NpsSurveyService } from './nps-survey.service';

describe('The survey', () => {
  const survey = { genNextDisplaySurveyTime: () => 5, sendEvent: vi.fn() };

  beforeEach(() => {
    survey.sendEvent.mockClear();
    TestBed.configureTestingModule({
      providers: [
        provideIonicAngular(),
        provideTranslateService(),
        { provide: NpsSurveyService, useValue: survey },
      ],
    });
  });

  async function tap(text: string): Promise<void> {
    const buttons = () => [...document.querySelectorAll<HTMLElement>('button, ion-button')];
    (await vi.waitUntil(() => buttons().find(({ textContent }) => textContent.trim() === text))).click();
  }

  it.each([
    { taps: ['3', '9', 'common.ok'], sent: [[9]] },
    { taps: ['common.ok'], sent: [] },
    { taps: ['4', ''], sent: [] },
  ])('sends $sent after $taps, and sets the time of the next one', async ({ taps, sent }) => {
    const closed = TestBed.inject(NpsSurveyModalService).present();
    for (const text of taps) {
      await tap(text);
    }
    await closed;
    expect(survey.sendEvent.mock.calls).toEqual(sent);
    expect(TestBed.inject(DeviceStoreService).nextNpsSurveyTime.value).toBe(5);
  });

  it('comes once, makes room for a job offer, and leaves a driver on a job alone', async () => {
    const service = TestBed.inject(NpsSurveyModalService);
    const closed = Promise.all([service.present(), service.present()]);
    await vi.waitUntil(() => document.querySelector('app-nps-survey-modal'));
    expect(document.querySelectorAll('ion-modal')).toHaveLength(1);
    TestBed.inject(AppStateService).setIsOnJobOffer(7);
    await closed;

    TestBed.inject(AppStateService).setIsOnJobOffer(0);
    TestBed.inject(DeviceStoreService).setActiveJob({ id: 7 } as ActiveJob);
    await service.present();
    expect(document.querySelector('app-nps-survey-modal')).toBeNull();
  });
});
