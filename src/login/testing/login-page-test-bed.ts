import { Type } from '@angular/core';
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { provideTranslateService, TranslateService } from '@ngx-translate/core';
import { EMPTY, Observable, of } from 'rxjs';
import { expect, vi } from 'vitest';

import { AlertPresenterService } from '../../app/alerts/alert-presenter.service';
import { DeviceStoreService } from '../../app/state/device-store.service';
import type { StoredUser } from '../../app/state/stored-records';
import english from '../../assets/i18n/en.json';
import { FLEET_NAME } from '../../backoffice/driver-management-result';
import { DriverManagementService } from '../../backoffice/driver-management.service';
import { PassCodeCheckerService } from '../../platform/pass-code-checker.service';
import type { LoginFormPageBase } from '../login-form-page.base';
import { LoginService } from '../login.service';

export const ann: StoredUser = { id: 5, name: 'Ann', pictureUrl: null, phoneNo: '07700900123' };

/** A login page as the driver sees it, around a login that the test answers. */
export class LoginPageTestBed {
  readonly login = vi.fn((..._login: unknown[]): Observable<void> => of(undefined));
  readonly availableFleets = vi.fn((): Observable<unknown> => of([]));
  readonly hasScreenLock = vi.fn(() => Promise.resolve(true));
  readonly navigation = {
    navigateRoot: vi.fn((_route: string) => Promise.resolve(true)),
    navigateForward: vi.fn((_route: string) => Promise.resolve(true)),
  };
  readonly alerts = {
    ask: vi.fn((_alert: object) => Promise.resolve({})),
    show: vi.fn((_alert: object) => Promise.resolve({})),
    choose: vi.fn((_sheet: object): Promise<unknown> => Promise.resolve(undefined)),
    whileLoading: (_message: string, work: () => Promise<unknown>) => work(),
  };
  private fixture?: ComponentFixture<LoginFormPageBase>;

  constructor() {
    const { availableFleets, hasScreenLock, login } = this;
    localStorage.clear();
    TestBed.configureTestingModule({
      providers: [
        provideTranslateService({ lang: 'en' }),
        { provide: FLEET_NAME, useValue: 'City Cars' },
        { provide: DriverManagementService, useValue: { post: () => EMPTY } },
        { provide: NavController, useValue: this.navigation },
        { provide: AlertPresenterService, useValue: this.alerts },
        {
          provide: PassCodeCheckerService,
          useValue: {
            get isPassCodeEnabled() {
              return hasScreenLock();
            },
          },
        },
        {
          provide: LoginService,
          useFactory: () => ({
            user: TestBed.inject(DeviceStoreService).user,
            isTestUser: (user: unknown) => user === '07700900999',
            get availableFleets() {
              return availableFleets();
            },
            login,
          }),
        },
      ],
    });
    TestBed.inject(TranslateService).setTranslation('en', english);
  }

  get store(): DeviceStoreService {
    return TestBed.inject(DeviceStoreService);
  }

  /** Opens the page, or comes back to it. */
  async enter(page: Type<LoginFormPageBase>): Promise<void> {
    this.fixture ??= TestBed.createComponent(page);
    this.fixture.componentInstance.ionViewWillEnter();
    await this.fixture.whenStable();
  }

  /** Closes the page for good. */
  leave(): void {
    this.fixture?.destroy();
    this.fixture = undefined;
  }

  /** Lets everything happen that waits for nothing but its turn. */
  async settle(): Promise<void> {
    await new Promise((resolve) => setTimeout(resolve));
    await this.fixture?.whenStable();
  }

  async type(name: string, text: string): Promise<void> {
    const input = this.find(`input[name=${name}]`) as HTMLInputElement;
    input.value = text;
    input.dispatchEvent(new Event('input'));
    await this.settle();
  }

  /** Taps the button, or the box, of this text. */
  async tap(text: string): Promise<void> {
    const targets = Array.from(this.element.querySelectorAll<HTMLElement>('button, label'));
    const target = targets.find(({ textContent }) => textContent.includes(text));
    expect(target, text).toBeDefined();
    target?.click();
    await this.settle();
  }

  get text(): string {
    return this.element.textContent;
  }

  get isLoginEnabled(): boolean {
    return this.find('tolvex-button button[type=submit]')?.ariaDisabled === 'false';
  }

  find(selector: string): HTMLElement | null {
    return this.element.querySelector(selector);
  }

  private get element(): HTMLElement {
    return this.fixture?.nativeElement as HTMLElement;
  }
}
