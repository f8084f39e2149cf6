/*
 * Drives the controller from raw dispatch text to popup, with the popup layer, sounds, notices and
 * background flag replaced by fakes. Messages go in through the phone, and the tests then compare
 * what is held unread with what is open on screen. The clock is faked, so each step waits before
 * anything is checked.
 */
import { TestBed } from '@angular/core/testing';
import { BehaviorSubject } from 'rxjs';

import { FakeTopLayer } from '../app/alerts/testing/fake-top-layer';
import { TopLayerService } from '../app/alerts/top-layer.service';
import { AlertSoundService } from '../app/device/alert-sound.service';
import { AppBackgroundCoreService } from '../app/device/app-background-core.service';
import { LocalNotices } from '../platform/local-notices';
import { DriverPhone, wait } from '../signon/testing/driver-phone';
import { BroadcastModalController } from './broadcast-modal.controller';

describe('BroadcastModalController', () => {
  let phone: DriverPhone;
  let popups: FakeTopLayer;
  let broadcasts: BroadcastModalController;
  let inBackground: BehaviorSubject<boolean | null>;
  // One object serves all tests, so its recorded calls are cleared before each; otherwise the
  // count of two plays would include earlier ones.
  const sounds = {
    play: vi.fn(() => Promise.resolve()),
    stop: vi.fn(() => Promise.resolve()),
    getPath: () => false,
  };
  const notices = { show: vi.fn(() => Promise.resolve()) };

  const receive = async (...numbers: unknown[]) => {
    for (const number of numbers) {
      // JSON leaves out a key whose value is undefined, so that message arrives with no number at
      // all.
      await phone.receive(`=M${JSON.stringify({ MN: number, MOP: 'Jamie', MB: `Text ${String(number)}` })}`);
    }
    await wait(1000);
  };
  const held = () => broadcasts.messages.value.map(({ messageNo }) => messageNo);
  const shown = () =>
    popups.open.map(({ inputs }) => (inputs['message'] as { text: string }[]).map(({ text }) => text).join());
  // The role decides the outcome: 'confirm' takes the broadcast off the unread list, while
  // 'timeout' leaves it there. The wait lets the next popup open.
  const close = async (role: string) => {
    await popups.open[0].dismiss(undefined, role);
    await wait(1000);
  };

  beforeEach(async () => {
    vi.useFakeTimers();
    vi.clearAllMocks();
    vi.spyOn(console, 'debug').mockReturnValue();
    popups = new FakeTopLayer();
    inBackground = new BehaviorSubject<boolean | null>(false);
    TestBed.configureTestingModule({
      providers: [
        { provide: TopLayerService, useValue: popups },
        { provide: AlertSoundService, useValue: sounds },
        { provide: LocalNotices, useValue: notices },
        { provide: AppBackgroundCoreService, useValue: { inBackground } },
      ],
    });
    phone = new DriverPhone();
    broadcasts = TestBed.inject(BroadcastModalController);
    broadcasts.onReady();
    await phone.signOn();
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  it('shows one after another, each heard at once, and holds what was not dismissed', async () => {
    await receive('5', '6');
    expect(sounds.play).toHaveBeenCalledTimes(2);
    expect(shown()).toEqual(['Text 5']);
    await close('timeout');
    expect(shown()).toEqual(['Text 6']);
    await close('confirm');
    expect(held()).toEqual([5]);
  });

  // '0', a missing number and 'x' all parse to 0 and get -1, -2 and -3 instead. Once 5 is
  // confirmed it is no longer held, so a new 5 counts as new and joins at the end.
  it('takes a number once while it is held, and none of those without a number for another', async () => {
    await receive('5', '5', '0', undefined, 'x');
    expect(held()).toEqual([5, -1, -2, -3]);
    await close('confirm');
    await receive('5');
    expect(held()).toEqual([-1, -2, -3, 5]);
  });

  it('tells the broadcasts of two fleets apart that have the same number', async () => {
    await receive('5');
    phone.appState.setSession({ fleet: { fleetID: 102 } as never });
    await receive('5');
    expect(held()).toEqual([5, 5]);
    await close('timeout');
    expect(shown()).toEqual(['Text 5']);
    // Removal goes by object, not by number, so the 5 of fleet 101 stays.
    await close('confirm');
    expect(broadcasts.messages.value).toMatchObject([{ fleetID: 101 }]);
  });

  // The popup of 5 is already open when the list is cleared; 6 is still waiting and is skipped
  // when its turn comes.
  it('shows nothing any more of what was marked as read meanwhile', async () => {
    await receive('5', '6');
    broadcasts.clearAllMsgs();
    await close('timeout');
    expect([shown(), held()]).toEqual([[], []]);
  });

  it('gives a notice while another app is on the screen, and the popup on return', async () => {
    inBackground.next(true);
    await receive('5');
    expect(notices.show).toHaveBeenCalledExactlyOnceWith(
      expect.objectContaining({ title: 'New Message', text: 'Text 5' }),
    );
    expect(shown()).toEqual([]);
    inBackground.next(false);
    await wait(0);
    expect(shown()).toEqual(['Text 5']);
  });

  // The sign-on state is read as each message arrives, so this one is dropped, not kept for later.
  it('takes none while the driver is signed off', async () => {
    phone.appState.setDriverStatus({ isSignedOn: false });
    await receive('5');
    expect(held()).toEqual([]);
  });
});
