/*
 * Checks the cards through the page of a job, on a simulated phone with a fake clock. A test that
 * needs the page calls `open`, which sets the fleet's options, accepts a job and leaves the page's
 * element in `screen`; the helpers read from there, so they work only after it. The modal's
 * service and token are mocks, so opening and closing the notes shows as calls.
 */
import { TestBed } from '@angular/core/testing';
import { IonModalToken } from '@ionic/angular/ion-modal-token';

import { defaultDevicePreferences, DevicePreferences } from '../app/state/device-preferences';
import { JobProgression, JobRecord } from '../jobs/model/active-job';
import { OnJobPhone } from '../onjob/testing/on-job-phone';
import { DriverNotesModalComponent } from './driver-notes-modal.component';
import { DriverNotesModalService } from './driver-notes-modal.service';

/**
 * `who pays` turns on the number and the user but not the name, so `Hospital` must stay off the
 * card.
 */
const onAccount = { PM: 'ACCOUNT', AID: 'A204', AN: 'Hospital', UID: 'Ward 3' };

describe('the cards of a job', () => {
  let phone: OnJobPhone;
  let screen: HTMLElement;
  const presentNotes = vi.fn();
  const dismissNotes = vi.fn();

  beforeEach(async () => {
    vi.useFakeTimers({ now: Date.UTC(2025, 5, 1, 10) });
    presentNotes.mockClear();
    dismissNotes.mockClear();
    phone = new OnJobPhone(
      { provide: DriverNotesModalService, useValue: { present: presentNotes } },
      { provide: IonModalToken, useValue: { dismiss: dismissNotes } },
    );
    await phone.signOn();
  });
  afterEach(() => void vi.useRealTimers());

  const open = async (
    settings: Parameters<OnJobPhone['configure']>[0],
    fields = {},
    record: JobRecord = {},
  ) => {
    phone.configure(settings);
    phone.accept(fields, record);
    const page = await phone.openPage();
    screen = page.element;
    return page;
  };
  // In document order. Texts of neighbouring elements join without a space, which is why `Pickup
  // time10:35` is expected.
  const rows = () =>
    Array.from(screen.querySelectorAll('.row, .links > button, ion-toggle'), (row) =>
      row.textContent.replaceAll(/\s+/g, ' ').trim(),
    );

  // `driverBreakDisable` and `cannotFoj` take the two toggles away; the last row leaves them out
  // and so lists both. In `Mrs Smith 00770 123` the first 0 is the rating from `CUST`: a rating of
  // 0 is shown, not dropped as if it were missing.
  it.each<[string, object, object, string[]]>([
    [
      'who and when',
      { driverBreakDisable: true, cannotFoj: 'Y' },
      {},
      ['Pickup time10:35', 'Mrs Smith', 'Cash'],
    ],
    [
      'whom to call, and how the passenger is',
      { driverBreakDisable: true, cannotFoj: 'Y', showPassengerTel: 'Y', showJoCustomerStars: 'Y' },
      { PTE: '0770 123', CUST: 0 },
      ['Pickup time10:35', 'Mrs Smith 00770 123', 'Cash'],
    ],
    [
      'who pays',
      { driverBreakDisable: true, cannotFoj: 'Y', showJobAccountNumber: 'Y', showJobAccountUser: 'Y' },
      onAccount,
      ['Pickup time10:35', 'Mrs Smith', 'Account', 'No.:A204User:Ward 3'],
    ],
    [
      'that there is a voucher',
      { driverBreakDisable: true, cannotFoj: 'Y', joShowVoucherCharge: 'Y' },
      { CG: ['13¦Voucher¦1¦1¦£'] },
      ['Pickup time10:35', 'Mrs Smith', 'Cash + Voucher'],
    ],
    [
      'what it asks for',
      { driverBreakDisable: true, cannotFoj: 'Y', addAttribChargesToNotes: 'Y' },
      { JA: ['Estate'] },
      ['Pickup time10:35', 'Mrs Smith', 'Cash', 'View Job Attributes'],
    ],
    [
      'what the driver can ask for',
      { b4PobShowDest: 'Y', autoWaitAndReturnJob: true },
      { NB: ['Ring twice', 'Gate 4'] },
      [
        'See Route Details',
        'Edit',
        'Pickup time10:35',
        'Mrs Smith',
        'Cash',
        'Wait and Return',
        '"Ring twice"',
        'Follow on job',
        'Request a break',
      ],
    ],
  ])('show %s', async (_, settings, fields, shown) => {
    await open(settings as never, fields);
    expect(rows()).toEqual(shown);
  });

  it('leave the driver the next job or a break, not both', async () => {
    await open({ fojIsDefault: 'Y' }, {}, { jobProgression: JobProgression.POB, currentDestinationIndex: 1 });
    const toggle = async (index: number, checked: boolean) => {
      const change = new CustomEvent('ionChange', { detail: { checked } });
      screen.querySelectorAll('ion-toggle')[index].dispatchEvent(change);
      await phone.wait(0);
    };
    const status = () => phone.appState.driverStatus.value;
    const notified: boolean[] = [];
    phone.appState.setDriverStatus({ isFollowOnJobRequired: true });
    // Subscribed after the set-up, so that only what the toggles do is counted: one tap must
    // notify once, though it changes two wishes.
    phone.appState.driverStatus.subscribe(({ notify }) => notify && notified.push(notify));

    await toggle(1, true);
    expect(status()).toMatchObject({ wantsBreak: true, isFollowOnJobRequired: false });
    expect(notified).toHaveLength(1);
    await toggle(0, true);
    expect(status()).toMatchObject({ wantsBreak: false, isFollowOnJobRequired: true });
  });

  it.each([
    ['opens unread notes by itself', { acceptJoShowDriverNotes: true }, 1],
    ['leaves it at the notes of the offer', { acceptJoShowDriverNotes: true, joShowDriverNotes: 'Y' }, 0],
  ])('%s', async (_, settings, times) => {
    const { page } = await open(settings, { NB: ['Ring twice'] });
    expect(presentNotes).toHaveBeenCalledTimes(times);
    const stop = phone.job?.currentStop;
    // Once the notes count as read, coming back to the page must not open them again, so the
    // number of calls stays as it was.
    Object.assign(stop ?? {}, { hasNotesToBeRead: false });
    page.ionViewWillEnter();
    expect(presentNotes).toHaveBeenCalledTimes(times);
  });

  // The first modal is built with a job, must outlast an update of it, and closes as the job is
  // cleared. The second is built with no job left and dismisses at once in its constructor, which
  // makes the count 2.
  it('take the notes with them as the job ends, be it before those are on the screen', () => {
    phone.accept({ NB: ['Ring twice'] });
    TestBed.createComponent(DriverNotesModalComponent);
    phone.deviceStore.updateActiveJob({ id: 1234, time: undefined }, { distance: 5 });
    expect(dismissNotes).not.toHaveBeenCalled();
    phone.deviceStore.clearActiveJob();
    expect(dismissNotes).toHaveBeenCalledTimes(1);
    TestBed.createComponent(DriverNotesModalComponent);
    expect(dismissNotes).toHaveBeenCalledTimes(2);
  });

  it('are not drawn again for a new position', async () => {
    await open({});
    const changes = vi.fn();
    const observer = new MutationObserver(changes);
    observer.observe(screen, { subtree: true, childList: true, characterData: true, attributes: true });
    await phone.driveTo(2900);
    await phone.driveTo(2800);
    TestBed.tick();
    expect(changes).not.toHaveBeenCalled();
    observer.disconnect();
  });

  describe('in the drawer', () => {
    const handle = () => screen.querySelector<HTMLElement>('.handle');
    // The tick lets the signal reach the attribute first. Without a handle the answer is false,
    // just as for an open drawer.
    const isDocked = () => {
      TestBed.tick();
      return handle()?.getAttribute('aria-expanded') === 'false';
    };
    const prefer = (preferences: Partial<DevicePreferences>) =>
      phone.deviceStore.setDevicePreferences({ ...defaultDevicePreferences, ...preferences });
    /** From 0 px, with each move's pixels upwards and the time that it took. */
    const flick = (...moves: [number, number][]) => {
      let [clientY, time] = [0, performance.now()];
      const tell = (type: string) => {
        const event = Object.assign(new MouseEvent(type, { clientY }), { pointerId: 1 });
        // `timeStamp` is read-only on an event, so it is defined anew; the drawer works out speed
        // and the wait before a tap from it.
        Object.defineProperty(event, 'timeStamp', { value: time });
        handle()?.dispatchEvent(event);
      };
      tell('pointerdown');
      for (const [up, took] of moves) {
        clientY -= up;
        time += took;
        tell('pointermove');
      }
      tell('pointerup');
      // Adds to the same clock, so a wait of 300 and then of 1 puts the second tap 301 ms after
      // the release.
      return { tapAfter: (ms: number) => ((time += ms), tell('click')) };
    };

    it('stay open where there is no map', async () => {
      await open({});
      expect(handle()).toBeNull();
    });

    it('follow the driver’s finger', async () => {
      prefer({ shouldStartBottomDrawerOpen: false });
      await open({});
      // Pressing captures the pointer, and the made-up id 1 belongs to no pointer that a browser
      // knows.
      Object.assign(handle() ?? {}, { setPointerCapture: () => undefined });
      expect(isDocked()).toBe(true);
      // 5 px in 10 ms is 0.5 px a millisecond: just at the limit, not above it, so nothing moves.
      flick([5, 10]);
      expect(isDocked()).toBe(true);
      // 0.6 px a millisecond opens it, and the slow end at 0.01 does not take the flick back. The
      // tap at 300 ms still belongs to it; the one at 301 docks the drawer.
      const { tapAfter } = flick([6, 10], [1, 100]);
      expect(isDocked()).toBe(false);
      tapAfter(300);
      expect(isDocked()).toBe(false);
      tapAfter(1);
      expect(isDocked()).toBe(true);
      // Two flicks in one press: 0.6 upwards opens, then 2 downwards docks, and the last one
      // counts.
      flick([6, 10], [-1, 100], [-20, 10]);
      expect(isDocked()).toBe(true);
    });
  });
});
