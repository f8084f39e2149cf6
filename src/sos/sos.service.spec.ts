import { TestBed } from '@angular/core/testing';

import { AlertSoundService } from '../app/device/alert-sound.service';
import { DriverPhone, wait } from '../signon/testing/driver-phone';
import { SosService } from './sos.service';

describe('SosService', () => {
  let phone: DriverPhone;
  let sos: SosService;
  let answer: (role?: string) => void;
  const ask = vi.fn(
    (_alert: { message: unknown }) =>
      new Promise((resolve) => (answer = (role) => resolve({ role, inputs: {} }))),
  );
  const toast = vi.fn(() => Promise.resolve());
  const notSent = expect.objectContaining({ message: 'error.chat.toast', isUrgent: true });
  const play = vi.fn(() => Promise.resolve());

  const start = async (config: object) => {
    await phone.signOn();
    await phone.receive(`=CFG${JSON.stringify(config)}`);
  };
  const tap = async () => {
    void sos.onSosButtonTapped();
    await wait(0);
  };
  const sent = () => ['EM', 'RTR'].flatMap((id) => phone.sent(id).map(() => id));

  beforeEach(() => {
    vi.useFakeTimers();
    vi.clearAllMocks();
    vi.spyOn(console, 'debug').mockReturnValue();
    vi.spyOn(console, 'info').mockReturnValue();
    vi.spyOn(console, 'warn').mockReturnValue();
    TestBed.configureTestingModule({
      providers: [{ provide: AlertSoundService, useValue: { play } }],
    });
    phone = new DriverPhone();
    Object.assign(phone.alerts, { ask, toast });
    sos = TestBed.inject(SosService);
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  it('raises an emergency at once where the fleet does not ask', async () => {
    await tap();
    expect(sent()).toEqual([]);
    await start({ SEB: 'Y' });
    await tap();
    expect([sent(), play.mock.calls]).toEqual([['EM'], [['genericAlert']]]);
  });

  it.each([
    ['yes', (): unknown => answer('confirm'), ['EM']],
    ['no', () => answer('cancel'), []],
    ['nothing', () => undefined, ['EM']],
  ])('takes %s for an answer', async (_what, act, expected) => {
    await start({ SEB: 'Y', ACE: 'Y', EQT: 10, EQ: 'Help?' });
    await tap();
    await tap();
    expect(ask).toHaveBeenCalledOnce();
    expect(ask.mock.calls[0][0].message).toEqual({ text: 'Help?' });
    await wait(4000);
    act();
    await wait(5990);
    expect(sent()).toEqual(expected.slice(0, _what === 'yes' ? 1 : 0));
    await wait(60_000);
    expect(sent()).toEqual(expected);
  });

  it('keeps an emergency that nobody could answer for until the link is back, and works meanwhile', async () => {
    await start({ SEB: 'Y', ACE: 'Y', EQT: 10 });
    await tap();
    phone.connections.latest.end({ type: 'close', code: 1006 });
    await wait(10_000);
    expect([sent(), toast.mock.calls]).toEqual([[], []]);
    await tap();
    answer('confirm');
    await wait(0);
    expect(toast).toHaveBeenCalledExactlyOnceWith(notSent);
    await phone.openLink();
    expect([sent(), play.mock.calls]).toEqual([['EM'], [['genericAlert']]]);
  });

  it('asks for a call, only ever after a yes', async () => {
    await start({ SEB: 'N', EQT: 10 });
    await tap();
    await wait(60_000);
    expect(sent()).toEqual([]);
    answer('confirm');
    await wait(0);
    expect([sent(), play.mock.calls]).toEqual([['RTR'], []]);
  });

  it('says when the link is down, and works again at once', async () => {
    toast.mockReturnValue(new Promise(() => undefined));
    await start({ SEB: 'Y' });
    phone.connections.latest.end({ type: 'close', code: 1006 });
    await wait(0);
    await tap();
    expect(toast).toHaveBeenCalledExactlyOnceWith(notSent);
    await tap();
    expect(toast).toHaveBeenCalledTimes(2);
  });
});
