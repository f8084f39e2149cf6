/*
 * Checks that a quick second tap on the wait or freeze button does not undo the first. The stubbed
 * meter answers each call by publishing a changed reading, which the component uses to choose
 * between switching on and off, so the taps run through the same loop as with a real meter.
 */
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { BehaviorSubject } from 'rxjs';

import { FareMeterControlsComponent } from './fare-meter-controls.component';
import { FareMeterService } from './fare-meter.service';
import { FareMeterReading, FareMeterRunState, idleReading } from './model/fare-meter-reading';

describe('the buttons of the meter', () => {
  // It holds a value from the start, which the component needs to read it synchronously. Both
  // cases share it, and each one ends with its own state switched off again.
  const reading = new BehaviorSubject<FareMeterReading>({
    ...idleReading,
    runState: FareMeterRunState.RUNNING,
    canUseWaitingMode: true,
    willFreeze: true,
  });
  const set = (changes: Partial<FareMeterReading>) => () => reading.next({ ...reading.value, ...changes });

  it.each([
    ['wait', 'isInWaitingMode'],
    ['freeze', 'isFrozen'],
  ] as const)('take a double tap on "%s" for one, and the next tap for another', async (button, state) => {
    const now = vi.spyOn(performance, 'now');
    TestBed.configureTestingModule({
      providers: [
        provideTranslateService(),
        {
          provide: FareMeterService,
          useValue: {
            reading,
            enterIntoWaitingMode: set({ isInWaitingMode: true }),
            leaveWaitingMode: set({ isInWaitingMode: false }),
            onFreeze: set({ isFrozen: true }),
            onUnFreeze: set({ isFrozen: false }),
          },
        },
      ],
    });
    const controls = TestBed.createComponent(FareMeterControlsComponent);
    await controls.whenStable();
    // Sets the clock, taps and returns the state afterwards. A button that is not rendered changes
    // nothing, so the expected true would fail.
    const tapAt = (time: number) => {
      now.mockReturnValue(time);
      (controls.nativeElement as HTMLElement).querySelector<HTMLElement>(`#fare-meter-${button}`)?.click();
      return reading.value[state];
    };
    // The tap at 250 comes 240 ms after the first and is ignored, yet it restarts the 500 ms
    // window. The one at 1000 is 750 ms later and counts.
    expect([tapAt(10), tapAt(250), tapAt(1000)]).toEqual([true, true, false]);
  });
});
