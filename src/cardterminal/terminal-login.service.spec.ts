/*
 * Runs the real login service against a fake terminal that writes down its calls, so that tests
 * can compare the order of one set-up. The session's fleet and the stored fingerprint decide
 * whether a logout comes before the login, and the driver's settings decide where the token comes
 * from.
 */
import { TestBed } from '@angular/core/testing';

import { BluetoothPermissionService } from '../app/device/bluetooth-permission.service';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import type { Fleet } from '../backoffice/model/fleet';
import { WsMsg } from '../dispatch/messages/ws-msg';
import { DriverConfig } from '../dispatch/model/driver-config';
import { JobUpdateService } from '../jobs/job-update.service';
import { SumupTerminal } from '../platform/sumup-terminal';
import { TerminalLoginService } from './terminal-login.service';

describe('TerminalLoginService', () => {
  let calls: unknown[];
  let login: TerminalLoginService;
  let store: DeviceStoreService;
  let logout: () => Promise<void>;

  const call =
    (name: string) =>
    async (...parts: unknown[]) =>
      void calls.push([name, ...parts]);
  // Without a number the session's fleet is null, and the service then neither compares nor stores
  // a fingerprint.
  const signOn = (fleetID: number | undefined, settings: object = {}) =>
    TestBed.inject(AppStateService).setSession({
      fleet: fleetID === undefined ? null : ({ fleetID } as Fleet),
      driverConfig: DriverConfig.init(
        Object.assign(new WsMsg.Config(), { sumupAffiliateKey: 'key' }, settings),
      ),
    });
  // Starts a new list, so that a second set-up isn't mixed with the calls of the first.
  const setUp = async () => {
    calls = [];
    await login.setUp();
    return calls;
  };
  const steps = [['key'], ['logout'], ['login', 'from the server'], ['prepare']];
  const withoutLogout = steps.filter(([name]) => name !== 'logout');

  beforeEach(() => {
    vi.spyOn(console, 'debug').mockReturnValue();
    logout = call('logout');
    TestBed.configureTestingModule({
      providers: [
        {
          provide: SumupTerminal,
          useValue: {
            setupWithAPIKey: (key: string) => call(key)(),
            // Looks `logout` up at the time of the call, so a test can still replace it.
            logout: () => logout(),
            login: call('login'),
            prepareTerminal: call('prepare'),
            getToken: async ({ clientId }: { clientId: string }) => ({ accessToken: `of ${clientId}` }),
          },
        },
        { provide: BluetoothPermissionService, useValue: { hasRequiredPermissions: async () => true } },
        {
          provide: JobUpdateService,
          useValue: { authTokenFromVEXO: async () => ({ accessToken: 'from the server' }) },
        },
      ],
    });
    login = TestBed.inject(TerminalLoginService);
    store = TestBed.inject(DeviceStoreService);
  });

  // Fleet 1 leaves the digest of `key|1`, which spares the second set-up its logout; `key|2` no
  // longer matches it.
  it('leaves the terminal of another fleet, and keeps no key of any', async () => {
    signOn(1);
    expect(await setUp()).toEqual(steps);
    expect(store.sumupMerchantFingerprint.value).toMatch(/^[0-9a-f]{64}$/);
    expect(await setUp()).toEqual(withoutLogout);
    signOn(2);
    expect(await setUp()).toEqual(steps);
    // As an older version left it.
    store.setSumupMerchantFingerprint('key|2');
    // The plain text equals the merchant, so there is no logout, and the set-up then overwrites it
    // with the digest.
    expect(await setUp()).toEqual(withoutLogout);
    expect(store.sumupMerchantFingerprint.value).toMatch(/^[0-9a-f]{64}$/);
  });

  it('logs in anew each time for a fleet that it does not know, also when the terminal stays logged in', async () => {
    vi.spyOn(console, 'error').mockReturnValue();
    // 18 isn't `NOT_LOGGED_IN`, so the logout is tried twice, then given up, and the login goes
    // on. This function records nothing, hence `withoutLogout`.
    logout = () => Promise.reject(18);
    signOn(undefined);
    expect(await setUp()).toEqual(withoutLogout);
    expect(store.sumupMerchantFingerprint.value).toBeNull();
  });

  it("gets a token with the fleet's own credentials where there are any", async () => {
    signOn(1, { sumupClient: 'C' });
    expect(await setUp()).toContainEqual(['login', 'of C']);
  });
});
