import { Component } from '@angular/core';
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { IonContent } from '@ionic/angular/ion-content';
import { NavController } from '@ionic/angular/nav-controller';
import { provideTranslateService } from '@ngx-translate/core';
import { BehaviorSubject } from 'rxjs';

import { defaultDevicePreferences } from '../app/state/device-preferences';
import { LocationProvider } from '../location/location-provider';
import { QueueSortOrder } from './model/queue-sort-order';
import { QueueActionService } from './queue-action.service';
import { SignedOnQueueComponent } from './signed-on-queue.component';
import { FakeShift } from './testing/fake-shift';

const second = 1000;

@Component({
  imports: [IonContent, SignedOnQueueComponent],
  template: `<ion-content><signed-on-queue [isBeingDisplayed]="isDisplayed" /></ion-content>`,
})
class HomePage {
  readonly isDisplayed = new BehaviorSubject(true);
}

describe('SignedOnQueueComponent', () => {
  let shift: FakeShift;
  let fixture: ComponentFixture<HomePage>;
  let isHealthy: boolean;
  const position = new BehaviorSubject<unknown>(null);
  const getCurrentPosition = vi.fn(() => Promise.reject(new Error('None')));
  const actions = { present: vi.fn(), resolveBiddableJobTap: vi.fn() };

  const text = (selector: string) =>
    Array.from((fixture.nativeElement as HTMLElement).querySelectorAll(selector), (element) =>
      element.textContent?.replace(/\s+/g, ' ').trim(),
    );
  const tap = (selector: string) =>
    (fixture.nativeElement as HTMLElement).querySelector<HTMLElement>(selector)?.click();
  const display = async (isDisplayed: boolean) => {
    fixture.componentInstance.isDisplayed.next(isDisplayed);
    await shift.wait(20);
  };

  beforeEach(async () => {
    vi.useFakeTimers();
    vi.clearAllMocks();
    isHealthy = true;
    const location = { watchPosition: () => position, getCurrentPosition, isGPSHealthy: () => isHealthy };
    shift = new FakeShift(
      provideRouter([]),
      provideTranslateService(),
      { provide: NavController, useValue: { navigateForward: vi.fn(() => Promise.resolve()) } },
      { provide: LocationProvider, useValue: location },
      { provide: QueueActionService, useValue: actions },
    );
    fixture = TestBed.createComponent(HomePage);
    await display(true);
  });

  afterEach(() => vi.useRealTimers());

  it('shows the own queue with its place, and the others', async () => {
    await shift.signOn({ showQPosDemotion: 'Y', showQTaxis: 'Y' });
    await shift.receive('=QL{"QI":[5,6],"QT":[4,3]}', '=QPR{"QI":5,"QP":3}', '=QPR{"QI":5,"QP":5}');
    expect(text('.own strong')).toEqual(['Station', '3*']);
    expect(text('app-queue-row strong')).toEqual(['Harbour']);
    shift.configure({ hideQPos: 'Y' });
    await shift.wait(20);
    expect(text('.own strong')).toEqual(['Station']);
  });

  it('takes a tap on the bids apart from one on the queue', async () => {
    await shift.signOn({ allowBidding: 'Y' });
    await shift.receive('=QS{"QI":[5,6],"QS":[1,0]}', '=QL{"QI":[5,6],"QB":[1,1]}');
    await shift.wait(20);
    tap('li:first-child .bids');
    expect(actions.resolveBiddableJobTap).not.toHaveBeenCalled();
    tap('li:last-child .bids');
    expect(actions.resolveBiddableJobTap).toHaveBeenCalledOnce();
    expect(actions.present).not.toHaveBeenCalled();
    tap('.open');
    expect(actions.present).toHaveBeenCalledOnce();
  });

  it('sorts by the order that the driver chose, with every position that has waited its turn', async () => {
    await shift.signOn();
    const order = () => text('app-queue-row strong').join();
    await shift.wait(20);
    expect(order()).toBe('Harbour,Station');
    position.next({ latitude: 51.5, longitude: 0 });
    await shift.wait(4 * second);
    expect(order()).toBe('Station,Harbour');
    position.next({ latitude: 51.6, longitude: 0 });
    await shift.wait(4 * second);
    expect(order()).toBe('Station,Harbour');
    await shift.wait(3 * second);
    position.next({ latitude: 51.6, longitude: 0 });
    await shift.wait(20);
    expect(order()).toBe('Harbour,Station');
    await shift.receive('=QL{"QI":[5,6],"QB":[1,0]}');
    shift.preferences.next({ ...defaultDevicePreferences, queueSortOrder: QueueSortOrder.BIDDABLE_JOBS });
    await shift.wait(20);
    expect(order()).toBe('Station,Harbour');
  });

  it('works for the list only while it is displayed', async () => {
    isHealthy = false;
    await shift.signOn({ autoRefreshQ: 'Y', maxQueueUpdateRate: 10 });
    await display(false);
    expect(shift.appState.driverStatus.value.wantsQueueStatus).toBe(false);
    getCurrentPosition.mockClear();
    const asked = shift.sent('QLR').length;
    await shift.wait(60 * second);
    expect(getCurrentPosition).not.toHaveBeenCalled();
    expect(shift.sent('QLR')).toHaveLength(asked);
    await display(true);
    expect(shift.appState.driverStatus.value.wantsQueueStatus).toBe(true);
    await shift.wait(2.5 * second);
    expect(shift.sent('QLR')).toHaveLength(asked + 1);
    expect(getCurrentPosition).toHaveBeenCalledTimes(3);
    isHealthy = true;
    await shift.wait(5 * second);
    expect(getCurrentPosition).toHaveBeenCalledTimes(3);
  });
});
