/*
 * Follows the service from its start to the logs that leave the phone. Its two kinds of traffic
 * are caught in different places: questions about log levels go through HttpClient and are
 * answered by the testing controller, while log records go out by fetch, which is stubbed. The
 * main test leads one phone through launch, login and a change of fleet, so the order of its state
 * changes and answers matters.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';

import type { Fleet } from '../../backoffice/model/fleet';
import { LoggingService } from '../../logging/logging.service';
import { AppStateService } from '../state/app-state.service';
import { DeviceStoreService } from '../state/device-store.service';
import { varyEnvironment } from '../state/testing/vary-environment';
import { NpsSurveyModalService } from '../survey/nps-survey-modal.service';
import { NpsSurveyService } from '../survey/nps-survey.service';
import { DeviceConfigService } from './device-config.service';

describe('DeviceConfigService', () => {
  // A new Response for each call, as the body of one can be read only once.
  const post = vi.fn<typeof fetch>(() => Promise.resolve(new Response()));
  const survey = { shouldShowSurveyForm: vi.fn(() => Promise.resolve(true)) };
  const surveyModal = { present: vi.fn(() => Promise.resolve()) };
  const fleet: Fleet = { fleetID: 101, fleetName: 'City Cars', fleetURL: '', fleetSystemID: 'SYS1' };
  /** What arrived of the logs: the messages, and who was driving. */
  const records = () =>
    post.mock.calls.map(([, request]) => {
      const { messages, driverUserId, fleetId } = JSON.parse(String(request?.body)) as Record<
        string,
        unknown
      >;
      return [messages, driverUserId, fleetId];
    });

  beforeEach(() => {
    // Clears the recorded calls but keeps the stubs' default answers, which the tests rely on.
    vi.clearAllMocks();
    vi.stubGlobal('fetch', post);
    // The inner quotes belong to the value: it is stored as JSON and comes out as phone-1.
    localStorage.setItem('DEVICE_ID', '"phone-1"');
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        { provide: NpsSurveyService, useValue: survey },
        { provide: NpsSurveyModalService, useValue: surveyModal },
      ],
    });
  });
  afterEach(() => vi.unstubAllGlobals());

  it('sends and asks for nothing in a build without remote logging', async () => {
    varyEnvironment({ loggingApi: '' });
    await TestBed.inject(DeviceConfigService).onReady();
    TestBed.inject(LoggingService).getLogger('Test').info('start');
    // Nothing signals that a record was not sent, so the test gives it a moment to turn up.
    await new Promise((resolve) => setTimeout(resolve, 20));
    expect(post).not.toHaveBeenCalled();
    TestBed.inject(HttpTestingController).verify();
  });

  it('takes the levels for each driver and fleet, and records the start of the app before and after the login', async () => {
    varyEnvironment({ loggingApi: 'https://logs.example/api', loggingApiSecret: 'Y2zp' });
    const appState = TestBed.inject(AppStateService);
    const http = TestBed.inject(HttpTestingController);
    const service = TestBed.inject(DeviceConfigService);
    appState.setSession({ appStartTimeStamp: new Date('2024-05-14T08:15:00.123Z') });
    // The question goes out only after the device details have been read, so it can't be expected
    // earlier.
    await service.onReady();

    const first = http.expectOne('https://logs.example/api/find');
    expect(first.request.body).toEqual({ deviceId: 'phone-1', driverUserId: null, fleetId: null });
    expect(service.loggingConfigRecieved.value).toBe(false);
    // Puts the logger Quiet at error, so its warning below must not be among the records.
    first.flush({ logLevels: [{ loggerName: 'Quiet', level: 'error' }], appenders: [] });
    expect(service.loggingConfigRecieved.value).toBe(true);

    TestBed.inject(LoggingService).getLogger('Quiet').warn('slow');
    TestBed.inject(DeviceStoreService).setUser({ id: 7 });
    // A failed question changes no levels and doesn't end the subscription: the fleet that comes
    // next is asked about as usual.
    http.expectOne('https://logs.example/api/find').error(new ProgressEvent('offline'));
    appState.setSession({ jwt: 'token', fleet });
    const second = http.expectOne('https://logs.example/api/find');
    // The question carries the driver's id as text and the fleet's system id, whereas the log
    // records below hold the number 7 and the fleetID 101.
    expect(second.request.body).toEqual({ deviceId: 'phone-1', driverUserId: '7', fleetId: 'SYS1' });
    second.flush({});
    // Another system id asks a third time. Its empty answer is applied too, but the start after
    // login is already on record, so there are still two records.
    appState.setSession({ fleet: { ...fleet, fleetSystemID: 'SYS2' } });
    http.expectOne('https://logs.example/api/find').flush(null);

    // toUTCString drops the milliseconds of the start time.
    const start = 'AppStart App Started at: Tue, 14 May 2024 08:15:00 GMT';
    await vi.waitFor(() => expect(post).toHaveBeenCalledTimes(2));
    expect(records()).toEqual([
      [`${start} (sent after app launch)`, null, null],
      [`${start} (sent after login)`, 7, 101],
    ]);
    // No answer in this test named the session replay switch.
    expect(survey.shouldShowSurveyForm).not.toHaveBeenCalled();
  });

  it.each([true, false])(
    'offers the survey where session replay is switched on, if it is due: %s',
    async (isDue) => {
      varyEnvironment({ loggingApi: 'https://logs.example/api' });
      survey.shouldShowSurveyForm.mockResolvedValue(isDue);
      await TestBed.inject(DeviceConfigService).onReady();
      // The switch comes without a level, because its name alone counts.
      TestBed.inject(HttpTestingController)
        .expectOne('https://logs.example/api/find')
        .flush({ logLevels: [{ loggerName: 'enableSessionReplay' }] });
      // The dialog loads when it is due, which may take a busy machine its time.
      await (isDue
        ? vi.waitFor(() => expect(surveyModal.present).toHaveBeenCalled())
        : new Promise((resolve) => setTimeout(resolve, 20)));
      expect(surveyModal.present).toHaveBeenCalledTimes(isDue ? 1 : 0);
    },
  );
});
