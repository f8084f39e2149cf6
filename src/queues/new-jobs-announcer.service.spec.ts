/*
 * Drives NewJobsAnnouncerService with the texts of server messages, sent through a FakeShift, and
 * checks what reaches the speech service. Translation and speech are replaced by stubs, and the
 * spoken texts gather in an array that is renewed for each test. The set-up subscribes to the
 * announcements first, then signs on, then sends the statuses that open the queues.
 */
import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';

import { defaultDevicePreferences } from '../app/state/device-preferences';
import { TextToSpeechService } from '../speech/text-to-speech.service';
import { NewJobsAnnouncerService } from './new-jobs-announcer.service';
import { FakeShift } from './testing/fake-shift';

const queues = {
  allowBidding: 'Y',
  qNo: [1, 2, 3, 4, 5],
  qName: ['A', 'B', 'C', 'D', 'E'],
};

describe('NewJobsAnnouncerService', () => {
  let shift: FakeShift;
  let spoken: string[];

  /** Counts in which the first queues have new jobs to bid for. */
  const news = (count: number) =>
    shift.receive(
      `=QL${JSON.stringify({ QI: queues.qNo, QB: 1, QWNBJ: queues.qNo.map((id) => id <= count) })}`,
    );

  beforeEach(async () => {
    vi.useFakeTimers();
    spoken = [];
    const translate = {
      // Keeps what follows the last dot of the key and adds the names, so a spoken text shows
      // which message was chosen and for which queues.
      instant: (key: string, params: { queues: string }) => `${key.replace(/.*\./, '')} ${params.queues}`,
    };
    shift = new FakeShift(
      { provide: TranslateService, useValue: translate },
      { provide: TextToSpeechService, useValue: { speakText: (text: string) => spoken.push(text) } },
    );
    TestBed.inject(NewJobsAnnouncerService).announcements.subscribe();
    await shift.signOn(queues);
    await shift.receive(`=QS${JSON.stringify({ QI: queues.qNo, QS: [1, 1, 2, 1, 1] })}`);
  });

  afterEach(() => vi.useRealTimers());

  it('names up to three queues, each time that the server calls their jobs new', async () => {
    // The repeated 1 must be spoken twice, and 3 and 4 lie on either side of the change from 'few'
    // to 'many'.
    for (const count of [0, 1, 1, 3, 4]) {
      await news(count);
    }
    expect(spoken).toEqual(['single A', 'single A', 'few A,B,C', 'many A,B,C,D']);
  });

  it('leaves out queues without a bid, and keeps quiet to who is busy or wants quiet', async () => {
    // The driver now holds position 2 on A, and status 0 leaves B closed, so of the three queues
    // with news only C remains.
    await shift.receive('=QPR{"QI":1,"QP":2}', '=QS{"QI":[2,3],"QS":[0,1]}');
    await news(3);
    expect(spoken).toEqual(['single C']);
    // Each obstacle is lifted before the next is set, so the three silent rounds each have a
    // single cause: a job offer, an active job, then the preference.
    shift.appState.setIsOnJobOffer(8);
    await news(3);
    shift.appState.setIsOnJobOffer(0);
    shift.activeJob.next({});
    await news(3);
    shift.activeJob.next(null);
    shift.preferences.next({
      ...defaultDevicePreferences,
      playAlertOnNewBiddableJobAvailablityEnabled: false,
    });
    await news(3);
    // Still just the 'single C' from before the obstacles.
    expect(spoken).toHaveLength(1);
  });
});
