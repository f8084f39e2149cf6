/*
 * Checks both directions of the driver's messages against a stubbed websocket: the text of the
 * frames that go out, and the records read from the frames that come in. `send` keeps what it was
 * handed, while the `message` subject plays the server. The messages object is built anew before
 * each test on that same subject, so a test has to subscribe to a stream before it pushes a frame
 * through.
 */
import { TestBed } from '@angular/core/testing';
import { Observable, of, Subject } from 'rxjs';

import { AnyMsg, Msg } from '../dispatch/messages/msg';
import { LinkState, WebsocketService } from '../dispatch/socket/websocket.service';
import { AlarmMessageService } from './alarm-message.service';
import { AutoBidService } from './auto-bid.service';
import { SignOnMessagesBase, SignOnRequest } from './sign-on-messages.base';

class SignOnMessages extends SignOnMessagesBase {}

describe('sign-on messages', () => {
  const message = new Subject<AnyMsg>();
  const send = vi.fn();
  let messages: SignOnMessages;

  beforeEach(() => {
    // The reset drops the calls of the test before, so that `calls[0]` is this test's own frame,
    // and also a return value such as the promise of the last test, which stays pending.
    send.mockReset().mockResolvedValue(undefined);
    TestBed.configureTestingModule({
      providers: [{ provide: WebsocketService, useValue: { message, send, readyState: of(LinkState.OPEN) } }],
    });
    // The base class calls `inject()` in its field initialisers, which works only inside an
    // injection context.
    messages = TestBed.runInInjectionContext(() => new SignOnMessages());
  });

  const request: SignOnRequest = {
    jwt: 'token',
    regNo: 'AB12 CDE',
    serialNo: 'phone-1',
    deviceDetails: { model: 'Pixel', os: 'Android 16', appVer: '2.64.0' },
    lockdownDetails: null,
    bundleId: 'com.tolvex.driver',
  };
  // Frames are compared as text, so the order of the keys counts as much as their values.
  const signOn =
    '"REG":"AB12 CDE","JWT":"token","SN":"phone-1","VE":"2.64.0","OS":"Android 16","DT":"Pixel","APPID":"com.tolvex.driver"';

  // `ISLKDN` follows `fleetID` alone: no lockdown details give false, fleet 4 gives true although
  // its `vehicleID` is 0. The radius of 5005.8 leaves as the whole number 5006.
  it.each<[string, () => unknown, string]>([
    ['a sign-on', () => messages.sendSignOn(request), `=SON{${signOn},"ISLKDN":false}`],
    [
      'a sign-on from a shared phone',
      () =>
        messages.sendSignOn({
          ...request,
          lockdownDetails: { fleetID: 4, fleetName: 'Fleet', vehicleID: 0 },
        }),
      `=SON{${signOn},"ISLKDN":true}`,
    ],
    ['a sign-off', () => messages.sendSignOff(), '=SOF{}'],
    [
      'an automatic bid radius',
      () => TestBed.inject(AutoBidService).sendAutoBidRequest(5005.8),
      '=RAB{"ABR":5006}',
    ],
    ['an alarm', () => TestBed.inject(AlarmMessageService).send('No position'), '=ALA{"REA":"No position"}'],
  ])('sends %s', async (_what, action, frame) => {
    await action();
    expect(String(send.mock.calls[0]?.[0])).toBe(frame);
  });

  it.each<[string, 'signOnMessage' | 'forceSignOffMessage', string, object]>([
    [
      'an accepted sign-on',
      'signOnMessage',
      '=SOR{"SRE":true,"TN":7,"RVI":81,"BN":"Ann","OMAV":1}',
      {
        isSignedOn: true,
        message: '',
        taxiNo: 7,
        trackingID: 81,
        driverName: 'Ann',
        ondrelMsgAckVersion: 1,
      },
    ],
    [
      'a refused sign-on',
      'signOnMessage',
      '=SOR{"SRE":false,"SRT":["Insurance ended","Call the office"]}',
      { isSignedOn: false, message: 'Insurance ended. Call the office', taxiNo: null },
    ],
    [
      'a forced sign-off',
      'forceSignOffMessage',
      '=CSO{"REA":"Shift over","FJC":true}',
      { reason: 'Shift over', cancelJob: true },
    ],
  ])('reads %s', (_what, stream, frame, record) => {
    const received = vi.fn();
    (messages[stream] as Observable<unknown>).subscribe(received);
    message.next(Msg.factory(frame) as AnyMsg);
    expect(received).toHaveBeenCalledExactlyOnceWith(expect.objectContaining(record));
  });

  it('does not hold up the caller of an alarm that cannot leave', async () => {
    vi.useFakeTimers();
    // This promise never settles, so the alarm can finish only by a time limit of its own, which
    // has to fall within the 5000 ms below.
    send.mockReturnValue(new Promise(() => undefined));
    const settled = vi.fn();
    void TestBed.inject(AlarmMessageService).send('No position').then(settled);
    await vi.advanceTimersByTimeAsync(5000);
    // Real timers come back before the expectation, so that a failure doesn't leave the fake ones
    // on.
    vi.useRealTimers();
    expect(settled).toHaveBeenCalled();
  });
});
