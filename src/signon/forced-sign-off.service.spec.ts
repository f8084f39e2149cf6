/*
 * Plays forced sign-offs on a simulated phone that is already signed on. Orders come in as CSO
 * frames or as reports of a made-up position, and the outcome is read from the frames sent, the
 * alerts shown and the sign-on state. Navigation and logout are mocks, and the clock is fake, so
 * delayed steps run when a test moves the time on. An order stays pending while there is an active
 * job, and an alarm has to go out before the sign-off.
 */
import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';

import { ActiveJob } from '../jobs/model/active-job';
import { LoginService } from '../login/login.service';
import { ForcedSignOffService } from './forced-sign-off.service';
import { DriverPhone, wait } from './testing/driver-phone';

describe('ForcedSignOffService', () => {
  const navigateRoot = vi.fn(() => Promise.resolve(true));
  const logout = vi.fn(() => Promise.resolve());
  let phone: DriverPhone;
  let service: ForcedSignOffService;

  beforeEach(async () => {
    vi.useFakeTimers();
    vi.clearAllMocks();
    vi.spyOn(console, 'debug').mockReturnValue();
    vi.spyOn(console, 'warn').mockReturnValue();
    TestBed.configureTestingModule({
      providers: [
        { provide: NavController, useValue: { navigateRoot } },
        { provide: LoginService, useValue: { logout } },
      ],
    });
    phone = new DriverPhone();
    service = TestBed.inject(ForcedSignOffService);
    // The service subscribes to orders, sign-on state and active job here; without this call the
    // frames below would have no effect.
    service.onReady();
    await phone.signOn();
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  const command = (cancelJob = false) => phone.receive(`=CSO{"REA":"End of day","FJC":${cancelJob}}`);
  const startJob = () => {
    // The stored job is what holds an order back. The status flags are set so that a cancelled job
    // can be seen to reset them.
    phone.deviceStore.setActiveJob(ActiveJob.init({ id: 7 }));
    phone.appState.setDriverStatus({ isOnDespatchedJob: true, isPOB: true });
  };
  const signedOff = { header: 'forceSignOff.title', message: { text: 'End of day' }, hasNotice: true };

  it('signs off at once without a job, and tells the driver why', async () => {
    await command();
    expect(phone.alerts.show).toHaveBeenCalledExactlyOnceWith(signedOff);
    expect(phone.sent('SOF')).toHaveLength(1);
    expect(phone.connections.latest.isClosed).toBe(true);
    expect(phone.appState.isSignedOn.value).toBe(false);
    expect(service.isPendingForceSignOff).toBe(false);
    expect(logout).not.toHaveBeenCalled();
  });

  it('waits for the end of the job', async () => {
    startJob();
    await command();
    expect(service.isPendingForceSignOff).toBe(true);
    expect(phone.appState.isSignedOn.value).toBe(true);

    phone.deviceStore.clearActiveJob();
    await wait(0);
    expect(phone.alerts.show).toHaveBeenCalledExactlyOnceWith(signedOff);
    expect(phone.sent('SOF')).toHaveLength(1);
  });

  it('takes the driver out of a job that the control centre cancels with it', async () => {
    startJob();
    await command();
    // This order replaces the waiting one and, as it cancels the job, is carried out although the
    // job is still active. Since one order at most is pending, there is one alert and one SOF.
    await command(true);
    expect(phone.deviceStore.activeJob.value).toBeNull();
    expect(phone.appState.driverStatus.value).toMatchObject({ isOnDespatchedJob: false, isPOB: false });
    expect(navigateRoot).toHaveBeenCalledWith('/home');
    expect(phone.alerts.show).toHaveBeenCalledExactlyOnceWith(signedOff);
    expect(phone.sent('SOF')).toHaveLength(1);
  });

  it('does not sign off from the next shift what was to end the last one', async () => {
    startJob();
    await command();
    // The driver signs off while the order is waiting. The change of isSignedOn to false empties
    // the pending order, so the end of the job in the next shift finds nothing to carry out.
    void phone.handler.signOff();
    await wait(0);
    await phone.endClosed();
    await phone.signOn();
    phone.deviceStore.clearActiveJob();
    await wait(0);
    expect(phone.appState.isSignedOn.value).toBe(true);
  });

  it('ends at the login on a shared phone', async () => {
    phone.deviceStore.setLockdownDetails({ fleetID: 101, fleetName: 'City Cars', vehicleID: 201 });
    await command();
    // The logout follows the awaited sign-off, so the closing of the link is played to its end
    // first.
    await phone.endClosed();
    expect(phone.sent('SOF')).toHaveLength(1);
    expect(logout).toHaveBeenCalledExactlyOnceWith(true);
  });

  it('signs off once for a position that is made up, and raises one alarm', async () => {
    // The session has not enabled mockGpsSignOffEnabled yet, so this report is filtered out.
    phone.mockReports.next(true);
    expect(phone.appState.isSignedOn.value).toBe(true);

    phone.appState.setSession({ mockGpsSignOffEnabled: true });
    startJob();
    // A position that fails after 5 s keeps the alarm under way for a while, which leaves room for
    // another report to arrive in the middle of it.
    phone.position = () => new Promise((_resolve, reject) => setTimeout(reject, 5000));
    phone.mockReports.next(false);
    phone.mockReports.next(true);
    // The report before this one has made an order that waits for the job, so this one is ignored.
    phone.mockReports.next(true);
    phone.deviceStore.clearActiveJob();
    // The end of the job has already taken the order out of pending. It is isRaisingAlarm that
    // keeps this report from starting a second alarm.
    phone.mockReports.next(true);
    await wait(10_000);
    expect(phone.appState.isSignedOn.value).toBe(false);
    // The order of the two frames matters, as the sign-off closes the link that the alarm needs.
    expect(phone.connections.latest.frames.slice(-2)).toEqual([
      expect.stringMatching(/^=ALA{"REA":"Driver has been signed off due to mock GPS being detected"/),
      expect.stringMatching(/^=SOF/),
    ]);
    expect(phone.sent('ALA')).toHaveLength(1);
    expect(phone.alerts.show).toHaveBeenCalledExactlyOnceWith({
      header: 'forceSignOff.title',
      message: {
        text: 'You have been signed off because a mocked GPS location is detected, Please ensure that you are using the System GPS',
      },
      hasNotice: true,
    });
  });

  describe('for a position that is made up while the link is down', () => {
    beforeEach(async () => {
      phone.appState.setSession({ mockGpsSignOffEnabled: true });
      phone.connections.latest.end({ type: 'close' });
      await wait(0);
      // The alarm starts now, as there is no job, but has no link to go out on. The 5 s of the
      // second test below count from here, and 1 s of them passes in this setup.
      phone.mockReports.next(true);
      await wait(1000);
    });

    it('waits for the link, so that the control centre hears of it', async () => {
      expect(phone.appState.isSignedOn.value).toBe(true);
      // The first alarm is still waiting, so this report adds neither an alarm nor a sign-off.
      phone.mockReports.next(true);
      await phone.openLink();
      expect(phone.sent('ALA')).toHaveLength(1);
      expect(phone.sent('SOF')).toHaveLength(1);
      expect(phone.appState.isSignedOn.value).toBe(false);
    });

    it('waits no longer than 5 s', async () => {
      // With the second from the setup this makes 5 s, after which the sign-off goes ahead without
      // the link.
      await wait(4000);
      expect(phone.appState.isSignedOn.value).toBe(false);
      expect(phone.alerts.show).toHaveBeenCalledOnce();
    });

    it('lets the driver finish a job that was accepted meanwhile', async () => {
      startJob();
      await phone.openLink();
      // Once the alarm is out, the order is put back into pending without its mockGpsDetected
      // mark. It then waits for the new job like any other order, and the end of the job brings
      // the sign-off without a second alarm.
      expect(phone.appState.isSignedOn.value).toBe(true);
      phone.deviceStore.clearActiveJob();
      await wait(0);
      expect(phone.appState.isSignedOn.value).toBe(false);
      expect(phone.sent('ALA')).toHaveLength(1);
    });
  });
});
