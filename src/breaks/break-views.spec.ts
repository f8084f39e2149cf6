import { Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { provideTranslateService, TranslateService } from '@ngx-translate/core';
import { BehaviorSubject } from 'rxjs';

import { AppStateService } from '../app/state/app-state.service';
import english from '../assets/i18n/en.json';
import { QueueListItem } from '../queues/model/queue-list-item';
import { BreakModalComponent } from './break-modal.component';
import { BreakService } from './break.service';
import { OnBreakReminderComponent } from './on-break-reminder.component';
import { OnBreakTimeService } from './on-break-time.service';
import { ShortBreakTimerService } from './short-break-timer.service';
import { ShortBreakService } from './short-break.service';

const queue = { id: 4, name: 'Station' } as QueueListItem;
const breaks = { takeRegularBreak: vi.fn(), returnFromBreak: vi.fn() };
const shortBreaks = {
  shortBreakDuration: 10,
  nextShortBreak: new Date(2026, 0, 5, 14, 25).getTime(),
  canTakeShortBreak: true,
  startShortBreak: vi.fn(),
};
const dismiss = vi.fn();
const shortBreak = new BehaviorSubject<object | null>(null);
const onBreakMinutes = new BehaviorSubject<number | null>(null);

async function show(component: Type<unknown>) {
  const fixture = TestBed.createComponent(component);
  const element = fixture.nativeElement as HTMLElement;
  await fixture.whenStable();
  return {
    text: async () => {
      await fixture.whenStable();
      return element.textContent.replace(/\s+/g, ' ').trim();
    },
    tap: async (selector: string) => {
      element.querySelector<HTMLElement>(selector)?.click();
      await fixture.whenStable();
    },
  };
}

beforeEach(() => {
  vi.clearAllMocks();
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService({ lang: 'en' }),
      { provide: BreakService, useValue: breaks },
      { provide: ShortBreakService, useValue: shortBreaks },
      { provide: ShortBreakTimerService, useValue: { shortBreak } },
      { provide: OnBreakTimeService, useValue: { onBreakMinutes } },
      { provide: IonModalToken, useValue: { dismiss } },
    ],
  });
  TestBed.inject(TranslateService).setTranslation('en', english);
});

describe('BreakModalComponent', () => {
  const setQueue = (current: QueueListItem | null) =>
    TestBed.inject(AppStateService).setCurrentQueue(current);

  it.each<[string, QueueListItem | null, boolean, string]>([
    ['offers a short break to who is on a queue', queue, true, 'You have 10 minutes'],
    ['says when the next one is due', queue, false, 'Your next Short Break can be at 14:25'],
    ['says what a short break needs', null, false, 'Book on to a queue to take a short break'],
  ])('%s', async (_what, current, isAllowed, text) => {
    shortBreaks.canTakeShortBreak = isAllowed;
    setQueue(current);
    const dialog = await show(BreakModalComponent);
    expect(await dialog.text()).toContain(text);
    await dialog.tap('label');
    await dialog.tap('ion-button');
    expect(shortBreaks.startShortBreak).toHaveBeenCalledTimes(isAllowed ? 1 : 0);
    expect(breaks.takeRegularBreak).toHaveBeenCalledTimes(isAllowed ? 0 : 1);
    expect(dismiss).toHaveBeenCalledOnce();
  });
});

describe('OnBreakReminderComponent', () => {
  it.each<[number | null, object | null, string]>([
    [null, null, ''],
    [5, null, "You've been on break for 5 minutes"],
    [9, { minutes: 10 }, 'Short Break: 1 minute remaining'],
    [12, { minutes: 10 }, 'Short Break: 0 minutes remaining'],
  ])('after %s minutes of %o says "%s"', async (minutes, running, text) => {
    onBreakMinutes.next(minutes);
    shortBreak.next(running);
    const reminder = await show(OnBreakReminderComponent);
    expect(await reminder.text()).toBe(text && `${text}Return from break`);
    await reminder.tap('ion-button');
    expect(breaks.returnFromBreak).toHaveBeenCalledTimes(text ? 1 : 0);

    TestBed.inject(AppStateService).setCurrentQueue(queue);
    expect(await reminder.text()).toBe('');
  });
});
