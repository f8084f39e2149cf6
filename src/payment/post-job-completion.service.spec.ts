import { Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { provideTranslateService } from '@ngx-translate/core';
import { map, Observable, of, Subject, throwError, timer } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { ModalController } from '../app/alerts/modal-controller';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { DriverPortalService } from '../backoffice/driver-portal.service';
import { UnhandledError } from '../backoffice/errors';
import type { Fleet } from '../backoffice/model/fleet';
import { WsMsg } from '../dispatch/messages/ws-msg';
import { DriverConfig } from '../dispatch/model/driver-config';
import { JobUpdateService } from '../jobs/job-update.service';
import { ActiveJob } from '../jobs/model/active-job';
import { PostJobCompletionService } from './post-job-completion.service';

describe('after a job', () => {
  let service: PostJobCompletionService;
  let earnings: Observable<object>;
  const dismiss = vi.fn();
  const alerts = {
    whileLoading: (_text: unknown, work: () => Promise<unknown>) => work(),
    show: vi.fn(),
  };
  const jobUpdates = { sendPassengerRating: vi.fn(), forcedCompletions: new Subject<ActiveJob>() };
  const modals = {
    create: vi.fn(),
    present: vi.fn(),
    dismiss,
    onDidDismiss: () => new Promise(() => undefined),
  };
  const work = (id: number) => TestBed.inject(DeviceStoreService).setActiveJob(ActiveJob.init({ id }));

  /** The dialog that the service has opened last. */
  const dialog = () => {
    const [{ component, componentProps }] = modals.create.mock.lastCall as [
      { component: Type<unknown>; componentProps: object },
    ];
    const fixture = TestBed.createComponent(component);
    Object.entries(componentProps).forEach(([name, value]) => fixture.componentRef.setInput(name, value));
    fixture.detectChanges();
    return fixture.nativeElement as HTMLElement;
  };

  beforeEach(() => {
    vi.useFakeTimers();
    vi.clearAllMocks();
    modals.create.mockResolvedValue(modals);
    TestBed.configureTestingModule({
      providers: [
        provideTranslateService({ lang: 'en' }),
        { provide: AlertPresenterService, useValue: alerts },
        { provide: JobUpdateService, useValue: jobUpdates },
        { provide: DriverPortalService, useValue: { post: () => earnings } },
        { provide: ModalController, useValue: modals },
        { provide: IonModalToken, useValue: { dismiss } },
      ],
    });
    service = TestBed.inject(PostJobCompletionService);
    TestBed.inject(AppStateService).setDriverStatus({ isSignedOn: true });
    TestBed.inject(DeviceStoreService).setUser({ id: 5 });
    TestBed.inject(AppStateService).setSession({ jwt: 'token', fleet: { fleetID: 101 } as Fleet });
  });
  afterEach(() => vi.useRealTimers());

  it.each<[string, Observable<object>, number | undefined, string | undefined]>([
    ['what the fleet says', of({ earnings: 1234 }), 9, '£12.34'],
    ['what the app has worked out when the fleet says nothing', of({}), 9, '£9.00'],
    ['the same when the fleet cannot be asked', throwError(() => new Error('offline')), 9, '£9.00'],
    [
      'what the fleet says, however long that takes',
      timer(7000).pipe(map(() => ({ earnings: 1234 }))),
      9,
      '£12.34',
    ],
    ['nothing when there is nothing', of({ earnings: 0 }), undefined, undefined],
  ])('shows %s', async (_, reply, fallback, shown) => {
    earnings = reply;
    const showing = service.showEarnings(7, 'GBP', fallback === undefined ? undefined : () => fallback);
    await vi.advanceTimersByTimeAsync(7000);
    await showing;
    expect(modals.present).toHaveBeenCalledTimes(shown ? 1 : 0);
    if (shown) {
      expect(dialog().querySelector('p')?.textContent).toBe(shown);
    }
  });

  it('tells what a job brought that the control centre completed, and has its passenger rated', async () => {
    earnings = of({ earnings: 1234 });
    const settings = { showDriverSummary: 'Y', reqJoCustomerRating: 'Y', countryCode: 'GBR' };
    const driverConfig = DriverConfig.init(Object.assign(new WsMsg.Config(), settings));
    TestBed.inject(AppStateService).setSession({ driverConfig });
    service.onReady();
    jobUpdates.forcedCompletions.next(ActiveJob.init({ id: 7, passengers: [{ rating: 4 }] }));
    await vi.advanceTimersByTimeAsync(0);
    const props = modals.create.mock.calls.map(([{ componentProps }]) => componentProps as object);
    expect(props).toHaveLength(2);
    expect(props).toEqual(expect.arrayContaining([{ amount: 12.34, currency: 'GBP' }, { jobNo: 7 }]));
  });

  it('says nothing of the last job to a driver who is on the next one when the fleet answers', async () => {
    earnings = timer(7000).pipe(map(() => ({ earnings: 1234 })));
    const showing = service.showEarnings(7, 'GBP');
    work(8);
    await vi.advanceTimersByTimeAsync(7000);
    await showing;
    expect(modals.create).not.toHaveBeenCalled();
  });

  it('does not lie over an offer', async () => {
    const appState = TestBed.inject(AppStateService);
    appState.setIsOnJobOffer(8);
    void service.showPassengerRating(7);
    await vi.advanceTimersByTimeAsync(1000);
    expect(modals.present).not.toHaveBeenCalled();
    appState.setIsOnJobOffer(0);
    await vi.advanceTimersByTimeAsync(0);
    expect(modals.present).toHaveBeenCalledOnce();
  });

  it('asks nothing of a driver who has been signed off with the job', async () => {
    TestBed.inject(AppStateService).setDriverStatus({ isSignedOn: false });
    await service.showPassengerRating(7);
    expect(modals.create).not.toHaveBeenCalled();
  });

  describe.each<[string, () => Promise<void>]>([
    ['earnings', () => service.showEarnings(7, 'GBP')],
    ['question', () => service.showPassengerRating(7)],
  ])('the %s', (_, show) => {
    beforeEach(() => (earnings = of({ earnings: 1234 })));

    it.each([
      ['a shared job that goes on', () => work(7)],
      ['no job', () => undefined],
    ])('closes for a driver with %s when the next one comes', async (_case, begin) => {
      begin();
      await show();
      TestBed.inject(DeviceStoreService).updateActiveJob({ id: 7, time: undefined }, { distance: 5 });
      expect(dismiss).not.toHaveBeenCalled();
      work(8);
      expect(dismiss).toHaveBeenCalledOnce();
    });

    it('closes with a logout', async () => {
      await show();
      TestBed.inject(AppStateService).clearSession();
      expect(dismiss).toHaveBeenCalledOnce();
    });
  });

  it('tells the next driver nothing of what the last one has earned', async () => {
    earnings = timer(7000).pipe(map(() => ({ earnings: 1234 })));
    const showing = service.showEarnings(7, 'GBP');
    const appState = TestBed.inject(AppStateService);
    appState.clearSession();
    TestBed.inject(DeviceStoreService).setUser({ id: 6 });
    appState.setSession({ jwt: 'token', fleet: { fleetID: 101 } as Fleet });
    await vi.advanceTimersByTimeAsync(7000);
    await showing;
    expect(modals.create).not.toHaveBeenCalled();
  });

  it('has the passenger rated again when that did not go through', async () => {
    await service.showPassengerRating(7);
    const [up, down] = dialog().querySelectorAll('ion-button');
    jobUpdates.sendPassengerRating.mockRejectedValueOnce(new UnhandledError(null, of('No connection')));
    up.click();
    await vi.advanceTimersByTimeAsync(0);
    expect(alerts.show).toHaveBeenCalledExactlyOnceWith({ message: { text: 'No connection' } });
    expect(dismiss).not.toHaveBeenCalled();

    down.click();
    await vi.advanceTimersByTimeAsync(0);
    expect(jobUpdates.sendPassengerRating.mock.calls).toEqual([
      [7, true],
      [7, false],
    ]);
    expect(dismiss).toHaveBeenCalledOnce();
  });
});
