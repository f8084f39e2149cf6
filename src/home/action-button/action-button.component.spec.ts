/*
 * Runs the action button against a simulated phone, and checks which actions it offers and what
 * they set off. The tests tap buttons by their visible labels and feed `DriverPhone` raw messages
 * such as `=CFG{...}`; the services in between do their work, apart from those replaced in
 * `beforeEach`. Tests of a running shift begin with `startShift`, which signs on and then sends
 * the fleet's settings. The clock is faked throughout.
 */
import { ComponentFixture, TestBed } from '@angular/core/testing';

import { ErrorAlertController } from '../../app/alerts/error-alert.controller';
import { AlertSoundService } from '../../app/device/alert-sound.service';
import { BreakModalController } from '../../breaks/break-modal.controller';
import { DriverStatusFlags } from '../../dispatch/messages/driver-status-codec';
import { LocationProvider } from '../../location/location-provider';
import { LoginService } from '../../login/login.service';
import { GoingHomeService } from '../../signon/going-home.service';
import { DriverPhone, wait } from '../../signon/testing/driver-phone';
import { SinBinHandlerService } from '../../sinbin/sin-bin-handler.service';
import { SosService } from '../../sos/sos.service';
import { ActionButtonComponent } from './action-button.component';

/**
 * Months count from 0, so this is noon on 5 January 2026, local time.
 */
const now = new Date(2026, 0, 5, 12).getTime();

describe('ActionButtonComponent', () => {
  let phone: DriverPhone;
  let fixture: ComponentFixture<ActionButtonComponent>;
  let confirm: ReturnType<typeof vi.fn>;
  // These three are shared by all tests, so `beforeEach` has to clear their calls before it counts
  // anew.
  const presentBreaks = vi.fn();
  const logout = vi.fn();
  const callForHelp = vi.fn();

  // Renders first and reads the page anew on each call, so a result never describes an earlier
  // state. Buttons with equal text would share one entry, the last winning.
  const labels = () => {
    fixture.detectChanges();
    const buttons = (fixture.nativeElement as HTMLElement).querySelectorAll<HTMLElement>(
      // The list of messages has some of its own.
      'button:not(app-chat-messages-modal *), ion-button',
    );
    return new Map(Array.from(buttons, (button) => [button.textContent.trim(), button]));
  };
  // In page order, since a `Map` keeps the order of insertion; the exact comparisons below rely on
  // it.
  const names = () => [...labels().keys()];
  const tap = async (label: string) => {
    // Keeps taps apart, because a click that follows another at once is ignored, as the test with
    // the shaky tap shows.
    await wait(1000);
    const button = labels().get(label);
    // Names the missing label in the failure; the `?.` below would otherwise skip the click in
    // silence.
    expect(button, label).toBeDefined();
    button?.dispatchEvent(new MouseEvent('click'));
    await wait(0);
  };
  /** As `DriverPhone.signOn`, by the driver's own tap. */
  const startShift = async () => {
    await tap('Start Shift');
    await phone.openLink();
    await phone.receive('=SOR{"SRE":true,"TN":12}');
    // The full menu of the first test rests on these settings. Some tests send another `=CFG`
    // later to take something away.
    await phone.receive('=CFG{"SHBKE":true,"SHBKDM":10,"SFD":"Y","GHE":"Y","SBR":"Y","SEB":"Y"}');
  };

  beforeEach(() => {
    // Comes first, so that whatever is built below already reads the faked time.
    vi.useFakeTimers({ now });
    vi.clearAllMocks();
    vi.spyOn(console, 'debug').mockReturnValue();
    vi.spyOn(console, 'warn').mockReturnValue();
    TestBed.configureTestingModule({
      providers: [
        { provide: AlertSoundService, useValue: { play: vi.fn(), stop: vi.fn() } },
        { provide: BreakModalController, useValue: { present: presentBreaks } },
        { provide: ErrorAlertController, useValue: { showToast: vi.fn(), showAlert: vi.fn() } },
        { provide: LoginService, useValue: { logout } },
        { provide: SosService, useValue: { onSosButtonTapped: callForHelp } },
      ],
    });
    phone = new DriverPhone();
    // Says yes to every question unless a test sets another answer.
    confirm = vi.fn(() => Promise.resolve(true));
    Object.assign(phone.alerts, { confirm });
    TestBed.inject(SinBinHandlerService).onReady();
    fixture = TestBed.createComponent(ActionButtonComponent);
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  it('starts the shift, offers what the fleet allows, and ends the shift', async () => {
    expect(names()).toEqual(['Start Shift']);
    await startShift();
    // `DST` is a number made of bit flags, and `&` picks out the one of interest.
    expect(Number(phone.sent('SON')[0]['DST']) & DriverStatusFlags.wantsBookingOn).toBeTruthy();
    expect(names()).toEqual(['Shift']);
    await tap('Shift');
    // Leaves out the button that stands before the actions in the open menu.
    expect(names().slice(1)).toEqual([
      'Finish Shift',
      'Take a break',
      'Flag down job',
      'Set home time',
      'Return Booking',
      'SOS',
    ]);

    await tap('Finish Shift');
    await phone.endClosed();
    const [{ DST }] = phone.sent('SOF');
    const { isSignedOn, wantsBookingOn } = DriverStatusFlags;
    // The mask joins both bits, so 0 proves that neither is set.
    expect(Number(DST) & (isSignedOn | wantsBookingOn)).toBe(0);
    expect(phone.connections.latest.isClosed).toBe(true);
    expect(names()).toEqual(['Start Shift']);
  });

  it('goes on with the shift when the driver is not sure', async () => {
    await startShift();
    confirm.mockResolvedValue(false);
    await tap('Shift');
    await tap('Finish Shift');
    expect(phone.sent('SOF')).toEqual([]);
    expect(names()).toEqual(['Shift']);
  });

  it('logs the driver off a shared phone', async () => {
    await startShift();
    // Stored lockdown details make this a shared phone; they are set while the shift is already
    // running.
    phone.deviceStore.setLockdownDetails({ fleetID: 101, fleetName: 'City Cars', vehicleID: 0 });
    await tap('Shift');
    await tap('Finish Shift');
    expect(logout).toHaveBeenCalledExactlyOnceWith(true);
  });

  it('offers no break and no booking on in the sin bin, also after a restart', async () => {
    await startShift();
    await tap('Shift');
    await phone.receive('=CSB{"SBM":30,"REA":"late"}');
    // One fewer than in the first test, where six actions and the button before them make seven.
    expect(names()).toHaveLength(6);
    expect(names()).not.toContain('Take a break');
    // Zero minutes end the sin bin, but the driver is not booked on again by that, so the menu
    // offers it.
    await phone.receive('=CSB{"SBM":0}');
    expect(names()).toContain('Book On');
  });

  it('takes a running sin bin into account at sign-on', async () => {
    // The expiry is in seconds while `now` is in milliseconds, hence the division; 600 more leaves
    // ten minutes to run. The entry has to be stored before the shift starts, as the sign-on
    // message is what the test looks at.
    const entry = {
      expirySecs: now / 1000 + 600,
      reason: '',
      pending: false,
      forcedIn: true,
      forcedOut: false,
    };
    phone.deviceStore.setSinBinUsers({ 5: { 101: entry } });
    await startShift();
    expect(Number(phone.sent('SON')[0]['DST']) & DriverStatusFlags.wantsBookingOn).toBe(0);
    await tap('Shift');
    expect(names()).not.toContain('Book On');
    expect(phone.alerts.show).not.toHaveBeenCalled();
  });

  it('asks for the kind of break only where there are two', async () => {
    await startShift();
    await tap('Shift');
    await tap('Take a break');
    expect(presentBreaks).toHaveBeenCalledOnce();

    // An empty value removes the choice of break. The next tap then starts the break directly, and
    // the count of dialogs stays at the one from before.
    await phone.receive('=CFG{"SHBKE":""}');
    await tap('Shift');
    await tap('Take a break');
    expect(presentBreaks).toHaveBeenCalledOnce();
    expect(phone.appState.driverStatus.value).toMatchObject({ onBreak: true, wantsBookingOn: false });
    await tap('Shift');
    await tap('Book On');
    expect(phone.appState.driverStatus.value).toMatchObject({ onBreak: false, wantsBookingOn: true });
  });

  it('names the home time that it would clear', async () => {
    await startShift();
    void TestBed.inject(GoingHomeService).sendGoingHomeTime(new Date(2026, 0, 5, 18, 30));
    await tap('Shift');
    // The label itself carries the time: 18:30 reads as 6:30 PM.
    await tap('Clear home time 6:30 PM');
    await tap('Shift');
    expect(names()).toContain('Set home time');
  });

  it('offers less where the fleet allows less', async () => {
    await startShift();
    await phone.receive('=CFG{"CNBO":"Y"}');
    await tap('Shift');
    expect(names().slice(1)).toEqual(['Finish Shift', 'Request to Talk']);
    await tap('Request to Talk');
    // The request goes through `SosService.onSosButtonTapped`, which this mock stands in for.
    expect(callForHelp).toHaveBeenCalledOnce();
  });

  it('makes room for a job offer, and takes a shaky tap for one', async () => {
    await startShift();
    await tap('Shift');
    // Dispatched directly, without the pause in `tap`, so it follows the opening tap too closely
    // and the menu stays open.
    labels().get('Close')?.dispatchEvent(new MouseEvent('click'));
    expect(names()).toContain('Finish Shift');
    phone.appState.setIsOnJobOffer(7);
    expect(names()).toEqual(['Shift']);
  });

  it('starts no shift with a made-up position', async () => {
    phone.appState.setSession({ mockGpsSignOffEnabled: true });
    Object.assign(TestBed.inject(LocationProvider), { isMockGPSEnabled: () => Promise.resolve(true) });
    // Runs the work at once, with no loading dialog around it.
    Object.assign(phone.alerts, { whileLoading: (_text: unknown, work: () => unknown) => work() });
    await tap('Start Shift');
    // The check comes before the link, so not even a connection is made.
    expect(phone.connections.all).toEqual([]);
    expect(phone.alerts.show).toHaveBeenCalledExactlyOnceWith({
      header: 'error.websocket.signOnWarning',
      message: { text: expect.stringMatching(/^Unable to sign on because a mocked GPS/) as string },
    });
  });

  // `SRE` decides the header: false means a failed sign-on, true with a text only a warning. The
  // text in `SRT` is passed on word for word.
  it.each([
    ['the server', '=SOR{"SRE":false,"SRT":"No shift"}', 'error.websocket.signOnFailed', 'No shift'],
    [
      'the server of a problem',
      '=SOR{"SRE":true,"SRT":"Check due"}',
      'error.websocket.signOnWarning',
      'Check due',
    ],
  ])('passes on what %s says', async (_who, answer, header, text) => {
    await tap('Start Shift');
    // Comes while the first sign-on still waits for its link, and must not lead to a second alert.
    await tap('Start Shift');
    await phone.openLink();
    await phone.receive(answer);
    expect(phone.alerts.show).toHaveBeenCalledExactlyOnceWith({ header, message: { text } });
  });
});
