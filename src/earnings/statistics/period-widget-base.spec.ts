/*
 * Tests the loading in the period widget base class through one concrete widget, with a stub
 * service whose answers the test sends by hand and in the order it likes.
 */
import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { provideTranslateService } from '@ngx-translate/core';
import { Subject } from 'rxjs';

import { reportingWeek } from '../model/reporting-week';
import { JobTypeTotalsComponent } from './job-type-totals.component';
import { JobStats, StatisticsService } from './statistics.service';

it('shows the figures of the week on show, whichever answer comes last, and asks again after a failure', async () => {
  const replies: Subject<JobStats>[] = [];
  // Every call gets a Subject of its own, so replies[n] belongs to request n, counted from 0.
  const getJobStats = vi.fn(() => {
    const reply = new Subject<JobStats>();
    replies.push(reply);
    return reply;
  });
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      { provide: StatisticsService, useValue: { getJobStats } },
      { provide: NavController, useValue: {} },
    ],
  });
  const fixture = TestBed.createComponent(JobTypeTotalsComponent);
  const element = fixture.nativeElement as HTMLElement;
  const show = async (weeksAgo: number): Promise<void> => {
    fixture.componentRef.setInput('period', reportingWeek(weeksAgo));
    fixture.detectChanges();
    await Promise.resolve();
  };
  // Waits for a timer turn before drawing again, then reads the first strong element, which is the
  // total.
  const settle = async (act: () => void): Promise<string | null | undefined> => {
    act();
    await new Promise((resolve) => setTimeout(resolve));
    fixture.detectChanges();
    return element.querySelector('strong')?.textContent;
  };

  await show(0);
  await show(1);
  expect(await settle(() => replies[1].next({ completeCount: 41 }))).toBe('41');
  // The answer for the week left behind must not replace 41.
  expect(await settle(() => replies[0].next({ completeCount: 7 }))).toBe('41');

  await show(2);
  expect(await settle(() => replies[2].error(new Error('offline')))).toBe('');
  element.querySelector<HTMLElement>('app-load-state ion-button')?.click();
  fixture.detectChanges();
  // replies[3] exists only if the press on retry has led to another request.
  expect(await settle(() => replies[3].next({ completeCount: 12 }))).toBe('12');
  expect(element.querySelector('app-load-state')).toBeNull();
});
