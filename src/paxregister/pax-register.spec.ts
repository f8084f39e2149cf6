import { TestBed } from '@angular/core/testing';
import { IonModalToken } from '@ionic/angular/ion-modal-token';

import { DeviceStoreService } from '../app/state/device-store.service';
import { JobProgression } from '../jobs/model/active-job';
import { OnJobPhone } from '../onjob/testing/on-job-phone';
import { PaxRegMessage } from './model/pax-reg-message';
import { PaxRegReportService } from './pax-reg-report.service';
import { PaxRegisterModalComponent } from './pax-register-modal.component';
import { PaxRegisterService } from './pax-register.service';

const { ACCEPTED, POB, PAY, OFFER } = JobProgression;
const second = 1000;

/** Three passengers get in at the school, and out again at the pool. */
const school = ['14 Harbour Street', '14 Harbour Street', '14 Harbour Street'];
const threeOf = <T>(value: T) => [value, value, value];
const schoolRun = {
  MPR: true,
  PA: school,
  PC: threeOf('AB1 2CD'),
  PLA: threeOf(52_000_000),
  PLO: threeOf(-1_000_000),
  DA: threeOf('Pool'),
  DC: threeOf('AB1 1AA'),
  DLA: threeOf(52_045_000),
  DLO: threeOf(-1_000_000),
  ML: [0, 0, 0, 0, 0, 0],
  PX: [0, 0, 0, -1, -1, -1],
  ADDIR: [true, true, true, true, true, true],
  ADDID: [false, false, false, true, true, true],
  ADDAUD: [71, 72, 73, 71, 72, 73],
  PNA: ['Ann', 'Ben', 'Cleo', 'Ann', 'Ben', 'Cleo'],
};
/** The same with another journey after it. */
const joined = {
  ...schoolRun,
  JN: 900,
  MI: [1234, 8],
  MPR: [true, false],
  DA: [...schoolRun.DA, 'Quay', 'Mill'],
  ML: [...schoolRun.ML, 1, 1],
  PX: [...schoolRun.PX, 0, -1],
};
const nobodyThere = { ADDINS: [2, 2, 2, 2, 2, 2], ADDNSR: Array<string>(6).fill('Ill') };

/** Only one gets in, at another address. */
const nextDoor = {
  MPR: true,
  PA: 'Quay',
  ML: [0, 0],
  PX: [0, -1],
  ADDIR: [true, true],
  ADDID: [false, true],
  ADDAUD: [74, 74],
  PNA: ['Dan', 'Dan'],
};

describe('the passenger register', () => {
  let phone: OnJobPhone;
  let dialog: HTMLElement | undefined;
  let dismiss: (data?: unknown, role?: string) => Promise<boolean>;

  beforeEach(async () => {
    // Loads with real time, which a test with fake timers doesn't give it.
    await import('./pax-register-modal.component');
    vi.useFakeTimers({ now: Date.UTC(2025, 5, 1, 10) });
    phone = new OnJobPhone({
      provide: IonModalToken,
      useValue: {
        dismiss: (data: unknown, role: string) => dismiss(data, role),
        onWillDismiss: () => new Promise(() => undefined),
      },
    });
    phone.modals.create.mockImplementation(({ componentProps }) => {
      const fixture = TestBed.createComponent(PaxRegisterModalComponent);
      Object.entries(componentProps).forEach(([name, value]) => fixture.componentRef.setInput(name, value));
      const closed = new Promise((resolve) => {
        dismiss = (data, role) => {
          dialog = undefined;
          resolve({ data, role });
          return Promise.resolve(true);
        };
      });
      return Promise.resolve({
        present: () => {
          fixture.autoDetectChanges();
          dialog = fixture.nativeElement as HTMLElement;
          return Promise.resolve();
        },
        onDidDismiss: () => closed,
        dismiss: (data?: unknown, role?: string) => dismiss(data, role),
      } as never);
    });
    await phone.signOn({ paxRegNoshow: [' ', 'Ill', 'Late'] });
    phone.appState.setSession({ fleet: { fleetID: 101 } as never });
    TestBed.inject(PaxRegReportService).onReady();
  });
  afterEach(() => void vi.useRealTimers());

  const text = () => dialog?.textContent.replaceAll(/\s+/g, ' ').trim();
  /** Taps what is written on the button, or what it is called; in the row of a passenger where one is named. */
  const tap = async (button: string, passenger?: string) => {
    const place = passenger ? dialog?.querySelector(`[aria-label="${passenger}"]`) : dialog;
    const found = [...(place?.querySelectorAll<HTMLElement>('button, ion-button') ?? [])].find(
      ({ textContent, ariaLabel }) => textContent.trim() === button || ariaLabel === button,
    );
    expect(found, `${button} in: ${text()}`).toBeDefined();
    found?.click();
    await phone.wait(0);
  };
  const answer = () =>
    phone.receive('ACK', { GUID: (phone.sent('PXRG').at(-1) as { GUID: string } | undefined)?.GUID });
  const stored = () => TestBed.inject(DeviceStoreService).paxRegMsgQueue.value;
  const tickOff = async () => {
    await tap('On Board', 'Ann');
    await tap('Absent', 'Ben');
    await tap('On Board', 'Cleo');
  };
  /** What went to the server of the steps and of the register, in its order. */
  const order = () =>
    phone.connections.all
      .flatMap(({ frames }) => frames)
      .flatMap((frame) => /^=(AA|PXRG|PO)\{/.exec(frame)?.[1] ?? []);

  it('is taken once for all passengers at one address, and reported before they leave', async () => {
    phone.accept(schoolRun);
    await (await phone.openPage()).tap();
    expect(text()).toMatch(/Current Address.*14 Harbour Street, AB1 2CD.*Picking Up \(0\/3\)/);
    await tap('On Board', 'Ann');
    await tap('Next Stop');
    expect(dialog?.querySelector('.missing')?.getAttribute('aria-label')).toBe('Ben');

    // A second tap on the same choice takes it back.
    await tickOff();
    expect(text()).toContain('(2/3)');
    await tap('On Board', 'Ann');
    await tap('Next Stop');
    expect(dialog).toBeUndefined();
    expect(order()).toEqual(['AA', 'PXRG']);
    expect(phone.sent('PXRG')).toMatchObject([
      { JN: 1234, PRNS: ['', 'Ill', ''], ADDAUD: [71, 72, 73], CT: /^\d{10}$/, ASY: true },
    ]);

    await answer();
    expect(order()).toEqual(['AA', 'PXRG', 'PO']);
    expect(phone.job).toMatchObject({ jobProgression: POB, currentDestinationIndex: 3 });
    expect(stored()).toEqual([]);
  });

  it('ends the journey where the last ones get out, and knows already who never got in', async () => {
    phone.accept(schoolRun, { jobProgression: ACCEPTED });
    const page = await phone.openPage();
    await page.tap();
    await tickOff();
    await tap('Next Stop');
    await answer();
    await phone.wait(second);

    await page.tap();
    expect(text()).toMatch(/Pool, AB1 1AA.*Dropping Off \(1\/3\)/);
    await tap('Dropped Off', 'Ann');
    await tap('Dropped Off', 'Cleo');
    await tap('FINISH RIDE');
    expect(phone.sent('PXRG').at(-1)).toMatchObject({ PRNS: ['', 'Ill', '', '', 'Ill', ''] });
    await answer();
    expect(phone.job).toMatchObject({ jobProgression: PAY, currentDestinationIndex: 5 });
  });

  it('is reported for all who get out together, also when they were ticked off on the way', async () => {
    phone.accept(
      { ...schoolRun, ADDINS: [1, 1, 1, 0, 0, 0] },
      { jobProgression: POB, currentDestinationIndex: 3 },
    );
    const page = await phone.openPage();
    void TestBed.inject(PaxRegisterService).handlePaxRegister(OFFER);
    await phone.wait(0);
    await tap('Dropped Off', 'Ann');
    await tap('Dropped Off', 'Ben');
    await tap('Absent', 'Cleo');
    await tap('Ok');
    await answer();
    await page.tap();
    await tap('FINISH RIDE');
    expect(phone.sent('PXRG').at(-1)).toMatchObject({ PRNS: ['', '', '', '', '', 'Ill'] });
  });

  describe('with nobody who listens', () => {
    const takeRegister = async () => {
      phone.accept(schoolRun);
      await (await phone.openPage()).tap();
      await tickOff();
    };

    it('keeps the job no longer than one attempt, and is reported until it is heard', async () => {
      await takeRegister();
      await tap('Next Stop');
      await phone.wait(9.9 * second);
      expect(order()).toEqual(['AA', 'PXRG']);
      await phone.wait(0.1 * second);
      expect(order()).toEqual(['AA', 'PXRG', 'PXRG', 'PO']);
      const [first, next] = phone.sent('PXRG') as { GUID: string; CT: string }[];
      expect(next.GUID).not.toBe(first.GUID);
      expect(next.CT).toBe(first.CT);

      // The phone goes off, and the next shift begins elsewhere.
      phone.appState.setDriverStatus({ isSignedOn: false });
      phone.appState.setSession({ fleet: { fleetID: 102 } as never });
      phone.appState.setDriverStatus({ isSignedOn: true });
      await phone.wait(60 * second);
      expect(phone.sent('PXRG')).toHaveLength(2);
      phone.appState.setSession({ fleet: { fleetID: 101 } as never });
      await phone.wait(0);
      expect(phone.sent('PXRG')).toHaveLength(3);
      await answer();
      expect(stored()).toEqual([]);
    });

    it('goes out before the departure when both had to wait for the link', async () => {
      await takeRegister();
      phone.dropLink();
      await phone.wait(0);
      await tap('Next Stop');
      expect(phone.job?.jobProgression).toBe(POB);
      await phone.wait(second);
      phone.connections.latest.reports.opened();
      expect(order()).toEqual(['AA', 'PXRG', 'PO']);
    });

    it('is made anew when the server does not take it, as the job has joined another', async () => {
      await takeRegister();
      await tap('Next Stop');
      const [{ GUID }] = phone.sent('PXRG') as { GUID: string }[];
      await phone.receive('ERROR', { GUID, ERRID: 24 });
      expect(phone.job?.jobProgression).toBe(POB);
      expect(stored()).toEqual([]);
      await phone.update(joined);
      await phone.wait(10 * second);
      expect(phone.sent('PXRG')).toMatchObject([{ JN: 1234 }, { JN: 900 }]);
    });
  });

  it('sends what is left of other jobs, the oldest first and one at a time', async () => {
    const left = (jobID: number, fleetID: number): PaxRegMessage => ({
      qID: `${jobID}`,
      jobID,
      fleetID,
      accUserArray: [7],
      regArray: [''],
      currentTime: 0,
    });
    phone.appState.setDriverStatus({ isSignedOn: false });
    TestBed.inject(DeviceStoreService).setPaxRegMsgQueue([left(1, 101), left(2, 102), left(3, 101)]);
    phone.appState.setDriverStatus({ isSignedOn: true });
    await phone.wait(0);
    expect(phone.sent('PXRG')).toMatchObject([{ JN: 1 }]);
    await answer();
    expect(phone.sent('PXRG')).toMatchObject([{ JN: 1 }, { JN: 3 }]);
    await answer();
    expect(stored()).toMatchObject([{ jobID: 2 }]);
  });

  it('goes on with the decisions after a change of the job, and takes all of them back on a cancel', async () => {
    phone.accept(schoolRun);
    const page = await phone.openPage();
    await page.tap();
    await tap('On Board', 'Ann');
    await tap('Absent', 'Cleo');
    await phone.update({ ...schoolRun, ADDINS: [2, 2, 0, 0, 2, 0] });
    expect(text()).toContain('(3/3)');
    await tap('Cancel');
    // What the control centre has said meanwhile stays.
    expect(phone.job?.stops?.map(({ paxRegDetails }) => paxRegDetails?.isPresent)).toEqual([
      false,
      false,
      undefined,
      undefined,
      false,
      undefined,
    ]);
    expect(page.nextAction()).toBe('Take Register');
    expect(phone.sent('PXRG')).toEqual([]);
  });

  it('brings back the driver’s own word on a cancel, for good', async () => {
    const aboard = { ...schoolRun, ADDINS: [1, 1, 1, 0, 0, 0] };
    phone.accept(aboard, { jobProgression: POB, currentDestinationIndex: 3 });
    const look = async () => {
      void TestBed.inject(PaxRegisterService).handlePaxRegister(OFFER);
      await phone.wait(0);
    };
    await look();
    for (const name of ['Ann', 'Ben', 'Cleo']) {
      await tap('Dropped Off', name);
    }
    await tap('Ok');
    await answer();
    await look();
    await tap('Absent', 'Ben');
    await tap('Cancel');
    await phone.update({ ...aboard, PTI: '10:40' });
    expect(phone.job?.stops?.[4].paxRegDetails?.isPresent).toBe(true);
  });

  it('counts for its journey when another one joins meanwhile', async () => {
    phone.accept(schoolRun);
    await (await phone.openPage()).tap();
    await tickOff();
    await phone.update(joined);
    await tap('Next Stop');
    await answer();
    expect(phone.sent('PO')).toMatchObject([{ JN: 900, MI: 1234 }]);
  });

  it('lets the driver look ahead, but not decide yet', async () => {
    phone.accept(schoolRun);
    const look = TestBed.inject(PaxRegisterService).handlePaxRegister(OFFER);
    await phone.wait(0);
    expect(text()).toMatch(/Awaiting Arrival.*14 Harbour Street/);
    await tap('On Board', 'Ann');
    expect(phone.alerts.show).toHaveBeenCalledWith(
      expect.objectContaining({ message: 'paxRegister.errorNotYetArrived' }),
    );
    await tap('Next');
    expect(text()).toContain('Pool, AB1 1AA');
    await tap('Ok');
    await expect(look).resolves.toEqual({ role: 'cancel' });
  });

  it('leaves nobody to get out who was absent as the job changed', async () => {
    phone.accept(schoolRun);
    await (await phone.openPage()).tap();
    await tap('Absent', 'Ben');
    await phone.update({ ...schoolRun, PTI: '10:40' });
    await tap('On Board', 'Ann');
    await tap('On Board', 'Cleo');
    await tap('Next Stop');
    expect(phone.job?.stops?.[4].paxRegDetails).toMatchObject({ isPresent: false, absenceReason: 'Ill' });
  });

  it('keeps to the driver’s word on who was not picked up, and else to the control centre’s', async () => {
    phone.accept({ ...schoolRun, ADDINS: [0, 0, 2, 0, 0, 2] });
    const page = await phone.openPage();
    await page.tap();
    await tap('On Board', 'Ann');
    await tap('Absent', 'Ben');
    await tap('Next Stop');
    await answer();
    const presence = () => phone.job?.stops?.slice(3).map(({ paxRegDetails }) => paxRegDetails?.isPresent);
    expect(presence()).toEqual([undefined, false, false]);
    await phone.update(schoolRun);
    expect(presence()).toEqual([undefined, false, undefined]);
  });

  describe('where nobody comes', () => {
    it('reports a stop that is left out at the end, and why nobody is there', async () => {
      const reasons = { ADDNSR: ['Ill', ' ', '', 'Ill', ' ', ''] };
      phone.accept(
        { ...schoolRun, ...nobodyThere, ...reasons },
        { jobProgression: POB, currentDestinationIndex: 3 },
      );
      await phone.openPage();
      phone.closeAlert('confirm');
      await phone.wait(0);
      expect(phone.sent('PXRG')).toMatchObject([
        { PRNS: ['Ill', 'Not Present', 'Not Present', 'Ill', 'Not Present', 'Not Present'] },
      ]);
      await answer();
      expect(phone.job?.jobProgression).toBe(PAY);
      expect(phone.sent('PXRG')).toHaveLength(1);
    });

    it.each([
      ['leaves the stop out', 'confirm', ['PXRG', 'AA', 'PO'], POB],
      ['drives there all the same', 'cancel', [], ACCEPTED],
    ] as const)('%s as the driver says', async (_, role, messages, progression) => {
      phone.configure({ arriveRadius: 200 });
      phone.accept({ ...schoolRun, ...nobodyThere });
      await phone.openPage();
      phone.closeAlert(role);
      await phone.wait(0);
      await answer();
      await phone.wait(0);
      expect(order()).toEqual(messages);
      expect(phone.job?.jobProgression).toBe(progression);
      expect(dialog).toBeUndefined();
    });

    it('leaves out no other stop that the control centre has put in its place', async () => {
      phone.accept({ ...schoolRun, ...nobodyThere });
      await phone.openPage();
      await phone.update(nextDoor);
      phone.closeAlert('confirm');
      await phone.wait(0);
      expect(order()).toEqual([]);
      expect(phone.job?.jobProgression).toBe(ACCEPTED);
    });

    it('asks no longer once the control centre says that somebody comes after all', async () => {
      phone.accept({ ...schoolRun, ...nobodyThere });
      await phone.openPage();
      await phone.update({ ...schoolRun, ADDINS: [2, 0, 2, 2, 0, 2] });
      phone.closeAlert('confirm');
      await phone.wait(0);
      expect(order()).toEqual([]);
      expect(phone.job?.jobProgression).toBe(ACCEPTED);
    });

    it('asks nothing while one passenger may come', async () => {
      phone.accept({ ...schoolRun, ...nobodyThere, ADDINS: [2, 0, 2, 2, 0, 2] });
      await phone.openPage();
      expect(phone.alerts.show).not.toHaveBeenCalled();
    });
  });
});
