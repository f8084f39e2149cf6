import { CUSTOM_ELEMENTS_SCHEMA } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { provideTranslateService, TranslateService } from '@ngx-translate/core';

import { CommonHeaderComponent } from '../app/header/common-header.component';
import english from '../assets/i18n/en.json';
import { DeviceStoreService } from '../app/state/device-store.service';
import { ActiveJob, JobRecord } from '../jobs/model/active-job';
import { SignaturePage } from './signature.page';
import { SignatureService } from './signature.service';

describe('the signature page', () => {
  const navigation = { navigateForward: vi.fn(), navigateBack: vi.fn(), pop: vi.fn() };
  const drawn = vi.fn();

  beforeEach(() => {
    vi.clearAllMocks();
    navigation.navigateForward.mockResolvedValue(true);
    vi.spyOn(Element.prototype, 'getBoundingClientRect').mockReturnValue(new DOMRect(0, 100, 400, 200));
    // The test's browser does not draw.
    vi.stubGlobal('Path2D', Array);
    vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue({ stroke: drawn } as never);
    vi.spyOn(HTMLCanvasElement.prototype, 'toDataURL').mockImplementation(function (this: HTMLCanvasElement) {
      return `data:image/png;base64,${this.width}x${this.height}`;
    });
    TestBed.configureTestingModule({
      providers: [provideTranslateService({ lang: 'en' }), { provide: NavController, useValue: navigation }],
    });
    TestBed.overrideComponent(SignaturePage, {
      remove: { imports: [CommonHeaderComponent] },
      add: { schemas: [CUSTOM_ELEMENTS_SCHEMA] },
    });
    TestBed.inject(TranslateService).setTranslation('en', english);
  });
  afterEach(() => vi.unstubAllGlobals());

  const open = async (record: JobRecord) => {
    const job = ActiveJob.init(record);
    TestBed.inject(DeviceStoreService).setActiveJob(job);
    const signature = TestBed.inject(SignatureService).navigateToSignature('/home/job/7/pay', job);
    await Promise.resolve();
    const fixture = TestBed.createComponent(SignaturePage);
    const screen = () => {
      fixture.detectChanges();
      return fixture.nativeElement as HTMLElement;
    };
    const button = () => screen().querySelector('ion-footer ion-button') as HTMLIonButtonElement;
    return {
      signature,
      screen,
      canConfirm: () => !button().disabled,
      sign: () => {
        const at = (clientX: number, clientY: number) => ({ clientX, clientY, isPrimary: true, buttons: 1 });
        const sheet = screen().querySelector('svg[viewBox]');
        sheet?.dispatchEvent(new PointerEvent('pointerdown', at(100, 200)));
        sheet?.dispatchEvent(new PointerEvent('pointermove', at(200, 150)));
        sheet?.dispatchEvent(new PointerEvent('pointermove', { ...at(9, 9), isPrimary: false }));
      },
      clear: () => screen().querySelector<HTMLElement>('.tools ion-button')?.click(),
      name: (text: string) => {
        const field = screen().querySelector('input') as HTMLInputElement;
        field.value = text;
        field.dispatchEvent(new Event('input'));
      },
      confirm: () => button().click(),
      close: () => fixture.destroy(),
    };
  };

  it('asks nobody to sign for a job that has gone on the way', async () => {
    const signature = TestBed.inject(SignatureService).navigateToSignature(
      '/home/job/7/pay',
      ActiveJob.init({}),
    );
    await expect(signature).resolves.toBeNull();
  });

  it('gives a small picture of what was drawn', async () => {
    const page = await open({});
    expect(navigation.navigateForward).toHaveBeenCalledWith('/home/job/7/pay/signature');
    expect(page.canConfirm()).toBe(false);
    page.sign();
    expect(page.canConfirm()).toBe(true);
    page.clear();
    expect(page.canConfirm()).toBe(false);

    page.sign();
    page.confirm();
    expect(navigation.pop).toHaveBeenCalledOnce();
    page.close();
    expect(await page.signature).toEqual({ signData: '100x70' });
    expect(drawn).toHaveBeenCalledExactlyOnceWith(['M25.00 35.00l0 0L50.00 17.50l0 0']);
  });

  it('gives nothing when the driver goes back', async () => {
    const page = await open({});
    page.sign();
    page.close();
    expect(await page.signature).toBeNull();
  });

  it('closes once the driver is not at that stop any more, and only then', async () => {
    const store = TestBed.inject(DeviceStoreService);
    const stops = [0, 1].map((order) => ({ movementOrdinal: 0, order }));
    const page = await open({ id: 7, stops });
    store.updateActiveJob({ id: 7 }, { distance: 10 });
    expect(navigation.navigateBack).not.toHaveBeenCalled();
    store.updateActiveJob({ id: 7 }, { currentDestinationIndex: 1 });
    expect(navigation.navigateBack).toHaveBeenCalledExactlyOnceWith('home/job/7');
    page.close();
    expect(await page.signature).toBeNull();
  });

  it.each([
    [{ countIn: 0, countOut: 1 }, ['Delivering 1 parcel']],
    [{ countIn: 2, countOut: 0 }, ['Collecting 2 parcels', 'Delivering 0 parcels']],
  ])('has parcels signed for by name: %o', async (counts, lines) => {
    const page = await open({
      stops: [{ movementOrdinal: 0, order: 2, ...counts }],
      movements: [{ isCourier: true, isPaxReg: false, needsTicketNum: false }],
      passengers: [{ name: 'Reception' }],
    });
    expect(Array.from(page.screen().querySelectorAll('p'), (line) => line.textContent.trim())).toEqual(lines);
    page.sign();
    expect(page.canConfirm()).toBe(true);
    page.name(' ');
    expect(page.canConfirm()).toBe(false);
    page.name('Ann');
    page.confirm();
    page.close();
    expect(await page.signature).toEqual({ signData: '100x70', name: 'Ann' });
  });
});
