import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { AppStateService } from '../app/state/app-state.service';
import { AnyMsg, Msg } from '../dispatch/messages/msg';
import { WebsocketService } from '../dispatch/socket/websocket.service';
import { GoingHomeService } from './going-home.service';
import { timeToday } from './model/home-time';

describe('GoingHomeService', () => {
  const message = new Subject<AnyMsg>();
  const send = vi.fn((_message: unknown) => Promise.resolve());
  const show = vi.fn(() => Promise.resolve());
  let service: GoingHomeService;

  beforeEach(() => {
    vi.useFakeTimers({ now: new Date(2026, 0, 5, 10, 0, 30) });
    vi.clearAllMocks();
    TestBed.configureTestingModule({
      providers: [
        { provide: WebsocketService, useValue: { message, send } },
        { provide: AlertPresenterService, useValue: { show } },
      ],
    });
    TestBed.inject(AppStateService).setDriverStatus({ isSignedOn: true });
    service = TestBed.inject(GoingHomeService);
  });
  afterEach(() => vi.useRealTimers());

  const lastFrame = () => String(send.mock.lastCall?.[0]);

  it.each([
    ['10:45', 10 * 60 + 45, '44', true],
    ['9:30, which is tomorrow', 9 * 60 + 30, '1409', true],
    ['10:01, which is less than a minute away', 10 * 60 + 1, '-1', false],
  ])('tells the server of %s', async (_what, time, minutes, isSet) => {
    await service.sendGoingHomeTime(timeToday(time));
    expect(lastFrame()).toBe(`=GRQ{"GHM":"${minutes}"}`);
    expect(service.hasAHomeTime.value).toBe(isSet);
  });

  it('gives up a time that the server rejects, and says why', async () => {
    await service.sendGoingHomeTime(timeToday(18 * 60));
    message.next(Msg.factory('=GHR{"REA":"it is too early"}') as AnyMsg);
    expect(service.goingHomeTime.value).toBeNull();
    expect(lastFrame()).toBe('=GRQ{"GHM":"-1"}');
    expect(show).toHaveBeenCalledWith(
      expect.objectContaining({
        message: expect.objectContaining({ params: { reasonDesc: 'it is too early' } }),
      }),
    );
  });

  it('holds for one shift', async () => {
    await service.sendGoingHomeTime(timeToday(18 * 60));
    TestBed.inject(AppStateService).setDriverStatus({ isSignedOn: false });
    expect(service.hasAHomeTime.value).toBe(false);
  });
});
