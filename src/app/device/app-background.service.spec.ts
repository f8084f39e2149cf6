import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { BehaviorSubject, NEVER } from 'rxjs';

import type { DriverConfig } from '../../dispatch/model/driver-config';
import { SendMode, WebsocketService } from '../../dispatch/socket/websocket.service';
import { KeepAwake } from '../../platform/keep-awake';
import { LocalNotice, LocalNotices } from '../../platform/local-notices';
import { Network } from '../../platform/network';
import { AppStateService } from '../state/app-state.service';
import { AppBackgroundCoreService } from './app-background-core.service';
import { AppBackgroundService } from './app-background.service';

describe('AppBackgroundService', () => {
  const inBackground = new BehaviorSubject<boolean | null>(null);
  const linkError = new BehaviorSubject<object | null>(null);
  const isConnected = new BehaviorSubject(true);
  const send = vi.fn(() => Promise.resolve());
  const shown = new Set<number>();
  const show = vi.fn(async ({ id }: LocalNotice) => void shown.add(id));
  let appState: AppStateService;

  beforeEach(() => {
    vi.useFakeTimers();
    vi.clearAllMocks();
    inBackground.next(null);
    linkError.next(null);
    isConnected.next(true);
    shown.clear();
    TestBed.configureTestingModule({
      providers: [
        provideTranslateService(),
        { provide: AppBackgroundCoreService, useValue: { inBackground } },
        { provide: WebsocketService, useValue: { error: linkError, send } },
        { provide: KeepAwake, useValue: { screenOn: NEVER } },
        { provide: Network, useValue: { isConnected, connectionType: async () => 'wifi' } },
        {
          provide: LocalNotices,
          useValue: {
            show,
            remove: async (id: number) => void shown.delete(id),
          },
        },
      ],
    });
    appState = TestBed.inject(AppStateService);
    appState.setDriverStatus({ isSignedOn: true });
  });

  const wait = (ms = 0) => vi.advanceTimersByTimeAsync(ms);

  describe('notice of a lost connection', () => {
    beforeEach(async () => {
      // Left over from a run that was killed.
      shown.add(101);
      TestBed.inject(AppBackgroundService).onReady();
      await wait();
      expect([...shown]).toEqual([]);
      inBackground.next(true);
      // A frame arrives.
      linkError.next(null);
      await wait();
    });

    it('stands from 5 s after the loss to the return, once', async () => {
      linkError.next({});
      await wait(4999);
      expect(shown.has(101)).toBe(false);
      await wait(1);
      expect(shown.has(101)).toBe(true);

      linkError.next(null);
      await wait(4000);
      linkError.next({});
      await wait(20_000);
      expect(show).toHaveBeenCalledOnce();

      inBackground.next(false);
      await wait();
      expect(shown.has(101)).toBe(false);
    });

    it('does not come for a short loss, nor after the shift', async () => {
      isConnected.next(false);
      await wait(4000);
      isConnected.next(true);
      await wait(10_000);
      isConnected.next(false);
      await wait(4000);
      appState.setDriverStatus({ isSignedOn: false });
      await wait(10_000);
      expect(show).not.toHaveBeenCalled();
    });
  });

  describe('message of the return', () => {
    it.each([
      { returns: 'idle', DAFGJC: true },
      { returns: 'to a job offer', offer: 7, sent: false },
      { returns: 'on a job', isOnDespatchedJob: true, DAFGFOJC: true },
      { returns: 'on a street hire with an old offer', isOnFlagDownJob: true, offer: 7, DAFGFOJC: true },
      { returns: 'on a job to a follow-on offer', isOnDespatchedJob: true, fojOffer: 8, sent: false },
      { returns: 'without the job check', offer: 7, config: { enterFGJobCheckDisabled: true } },
      { returns: 'where nobody asks', config: { enterFGMsgDisabled: true }, sent: false },
      { returns: 'signed off', isSignedOn: false, sent: false },
    ])(
      'when the driver returns $returns',
      ({ config = {}, offer = 0, fojOffer = 0, sent = true, returns: _, ...rest }) => {
        const { isSignedOn = true, isOnDespatchedJob, isOnFlagDownJob, ...fields } = rest;
        TestBed.inject(AppBackgroundService).onReady();
        appState.setSession({ driverConfig: config as DriverConfig });
        appState.setDriverStatus({ isSignedOn, isOnDespatchedJob, isOnFlagDownJob });
        appState.setIsOnJobOffer(offer);
        appState.setIsOnFojOffer(fojOffer);
        inBackground.next(true);
        expect(send).not.toHaveBeenCalled();
        inBackground.next(false);
        const message: unknown = sent ? expect.objectContaining({ id: 'DAFG', fields }) : null;
        expect(send.mock.calls).toEqual(sent ? [[message, SendMode.QUEUE_UNTIL_STABLE]] : []);
      },
    );
  });
});
