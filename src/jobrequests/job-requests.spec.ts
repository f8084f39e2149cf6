import { TestBed } from '@angular/core/testing';

import { JobProgression } from '../jobs/model/active-job';
import { OnJobPhone } from '../onjob/testing/on-job-phone';
import { ReportProblemController } from './report-problem.controller';
import { WaitAndReturnService } from './wait-and-return.service';

const { ACCEPTED, ARRIVED, POB } = JobProgression;
const second = 1000;
const wantsPromotion = 8192;

describe('what a driver asks the control centre', () => {
  let phone: OnJobPhone;

  beforeEach(async () => {
    vi.useFakeTimers({ now: Date.UTC(2025, 5, 1, 10) });
    phone = new OnJobPhone();
    await phone.signOn({
      autoWaitAndReturnJob: true,
      autoNsCashMinDistFromPu: 200,
      autoNsCashMinTimeSinceArr: 60,
      prePobProb: ['Breakdown'],
      postPobProb: ['Unwell'],
    });
  });
  afterEach(() => void vi.useRealTimers());
});
