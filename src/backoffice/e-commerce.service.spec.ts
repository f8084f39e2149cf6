import { firstValue } from '../ui/streams';
import { ECommerceErrorHandling, ECommerceService } from './e-commerce.service';
import { CardType } from './model/card-details';
import { ECommerceChargeStatus, ECommerceChargeType } from './model/e-commerce-charge';
import { backOfficeTestBed } from './testing/back-office-test-bed';

describe('ECommerceService', () => {
  const setUp = () => backOfficeTestBed(ECommerceService, ECommerceErrorHandling);
  const card = { pan: 'xxxx4242', expiry: '12/27', token: 'pm_1', type: CardType.DEFAULT };
  const request = {
    uuid: 'u-1',
    card,
    amount: 1234,
    type: ECommerceChargeType.CHARGE,
    three_ds: true,
    reuse: false,
  };

  it('charges with the token of its caller and leaves out what is not said', async () => {
    const { client, http } = setUp();
    const charged = firstValue(
      client.charge('payer', { ...request, desc: '', job: null, driver: 7, dct: 0 }),
    );
    const sent = http.expectOne('https://fleet.example/service?charge');
    sent.flush({ uuid: 'u-1', payUrl: 'https://bank.example/', card: { pan: '4242' }, errorMsg: null });

    expect(sent.request.headers.get('Authorization')).toBe('bearer payer');
    expect(JSON.parse(sent.request.serializeBody() as string)).toEqual({
      version: '1.0',
      ...request,
      job: null,
      driver: 7,
    });
    expect(await charged).toMatchObject({
      payUrl: 'https://bank.example/',
      status: ECommerceChargeStatus.PENDING,
      card: { pan: '4242', expiry: '' },
      errorMsg: '',
    });
  });

  it.each([
    { uuid: '', charge: 5, payConf: '', sent: { charge: 5 } },
    { uuid: 'u-1', charge: 0, payConf: 'ok', sent: { uuid: 'u-1', payConf: 'ok' } },
    { uuid: 'u-1', charge: 5, payConf: '', sent: {} },
  ])('asks for the outcome by $sent', ({ uuid, charge, payConf, sent }) => {
    const { client, http } = setUp();
    client.resolveCharge('payer', uuid, charge, payConf).subscribe({ error: () => undefined });
    const { request: resolve } = http.expectOne('https://fleet.example/service?resolvecharge');

    expect(JSON.parse(resolve.serializeBody() as string)).toEqual({ version: '1.0', ...sent });
  });

  it.each([
    { reply: { error: 7 }, failure: { code: 7 }, text: 'Card has expired' },
    {
      reply: { access: true, uuid: 'u-1' },
      failure: { message: 'Access Error' },
      text: 'Something went wrong',
    },
  ])('words the refusal $reply', async ({ reply, failure, text }) => {
    const { client, http } = setUp();
    const refused = firstValue(client.charge('payer', request)).catch((error: unknown) => error);
    http.expectOne('https://fleet.example/service?charge').flush(reply);

    const error = (await refused) as { translatableMessage: never };
    expect(error).toMatchObject(failure);
    expect(await firstValue(error.translatableMessage)).toBe(text);
  });

  it('gives the bank more time than other services get', () => {
    vi.useFakeTimers();
    const { client, http } = setUp();
    client.charge('payer', request).subscribe({ error: () => undefined });
    const sent = http.expectOne('https://fleet.example/service?charge');
    vi.advanceTimersByTime(179_999);
    expect(sent.cancelled).toBe(false);
    vi.advanceTimersByTime(1);
    expect(sent.cancelled).toBe(true);
  });
});
