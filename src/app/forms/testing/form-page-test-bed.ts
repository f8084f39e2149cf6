/*
 * Creates a page component with the real English texts, and with navigation and alerts replaced by
 * mocks that a test can inspect. The constructor sets up the providers, `enter` creates the page,
 * and `type` and `tap` then act on its elements and wait for the result. Whatever looks into the
 * page needs `enter` first, because the element comes from the fixture.
 */
import { Type } from '@angular/core';
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { provideTranslateService, TranslateService } from '@ngx-translate/core';
import { expect, vi } from 'vitest';

import english from '../../../assets/i18n/en.json';
import { FLEET_NAME } from '../../../backoffice/driver-management-result';
import { AlertPresenterService } from '../../alerts/alert-presenter.service';
import { DeviceStoreService } from '../../state/device-store.service';

/** A form page as the driver sees it; the test looks where it leads and what it says. */
export class FormPageTestBed<Page extends object> {
  readonly navigation = {
    navigateRoot: vi.fn((_route: unknown) => Promise.resolve(true)),
    navigateForward: vi.fn((_route: unknown) => Promise.resolve(true)),
    navigateBack: vi.fn((_route: unknown) => Promise.resolve(true)),
  };
  /**
   * By default a question is confirmed and a choice is left open; a test that needs another answer
   * changes the mock.
   */
  readonly alerts = {
    ask: vi.fn((_alert: object) => Promise.resolve({})),
    show: vi.fn((_alert: object) => Promise.resolve({})),
    confirm: vi.fn((_question: object) => Promise.resolve(true)),
    choose: vi.fn((_sheet: object): Promise<unknown> => Promise.resolve(undefined)),
    whileLoading: (_message: string, work: () => Promise<unknown>) => work(),
  };
  protected fixture?: ComponentFixture<Page>;

  constructor() {
    // Comes before any service is created, so that none starts with what an earlier test stored.
    localStorage.clear();
    TestBed.configureTestingModule({
      providers: [
        provideTranslateService({ lang: 'en' }),
        { provide: FLEET_NAME, useValue: 'City Cars' },
        { provide: NavController, useValue: this.navigation },
        { provide: AlertPresenterService, useValue: this.alerts },
      ],
    });
  }

  get store(): DeviceStoreService {
    // Looked up on demand, because the first injection closes the test module to further
    // providers.
    return TestBed.inject(DeviceStoreService);
  }

  /** Opens the page, or comes back to it. */
  async enter(page: Type<Page>): Promise<void> {
    // On a return the component and its state are kept, and just the hook below runs again. After
    // `leave` a new one is created.
    if (!this.fixture) {
      TestBed.inject(TranslateService).setTranslation('en', english);
      this.fixture = TestBed.createComponent(page);
      this.fixture.detectChanges();
    }
    // Ionic calls this hook when it shows a page in its outlet. There is no outlet here, so it is
    // called by hand.
    (this.fixture.componentInstance as { ionViewWillEnter?(): void }).ionViewWillEnter?.();
    await this.fixture.whenStable();
  }

  /** Another page takes its place. */
  hide(): void {
    (this.fixture?.componentInstance as { ionViewWillLeave?(): void }).ionViewWillLeave?.();
  }

  /** Closes the page for good. */
  leave(): void {
    this.fixture?.destroy();
    this.fixture = undefined;
  }

  /** Lets everything happen that waits for nothing but its turn. */
  async settle(): Promise<void> {
    // A timer fires after the promise callbacks already queued. Under fake timers it would wait
    // until the test advances them.
    await new Promise((resolve) => setTimeout(resolve));
    await this.fixture?.whenStable();
  }

  async type(name: string, text: string): Promise<void> {
    const input = this.find(`:is(input, textarea)[name="${name}"]`) as HTMLInputElement;
    input.value = text;
    // Setting the value from code raises no event, and the form control learns of the text through
    // this one.
    input.dispatchEvent(new Event('input'));
    await this.settle();
  }

  /** Taps the button, or the box, of this text, or else one with more. */
  async tap(text: string): Promise<void> {
    const targets = Array.from(this.element.querySelectorAll<HTMLElement>('button, label'));
    // An exact match goes first, so that "Send" does not hit a "Send again" that stands earlier on
    // the page.
    const target =
      targets.find(({ textContent }) => textContent.trim() === text) ??
      targets.find(({ textContent }) => textContent.includes(text));
    expect(target, text).toBeDefined();
    target?.click();
    await this.settle();
  }

  get text(): string {
    return this.element.textContent;
  }

  /** Whether the page's one next action can be taken. */
  get isActionEnabled(): boolean {
    // Without such a button the comparison is with undefined, and the answer is false.
    return this.find('tolvex-button .dark')?.ariaDisabled === 'false';
  }

  find(selector: string): HTMLElement | null {
    return this.element.querySelector(selector);
  }

  private get element(): HTMLElement {
    return this.fixture?.nativeElement as HTMLElement;
  }
}
