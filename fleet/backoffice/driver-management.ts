import { AccountStatus, type Driver, type FleetMembership } from '../data/accounts.ts';
import { Refusal } from '../refusal.ts';
import { asText, isFields, type Fields } from '../values.ts';
import type { World } from '../world.ts';
import { changeDetails, detailsOf } from './driver-details.ts';
import { ManagementResult } from './management-results.ts';
import { codeAndText, type Call, type Service } from './service.ts';

/** The codes of every SMS that the demo would send: to confirm a phone number, and for a forgotten password. */
export const smsCode = '1234';
export const recoveryCode = '123456';
const attemptsBeforeLock = 5;
const lockMs = 60_000;

/** Logins, registration, fleets and passwords: one account with every fleet of the maker. */
export function driverManagement(world: World): Service {
  const { accounts } = world;
  const failedLogins = new Map<Driver, { count: number; lockedUntil: number }>();
  /** Who last registered or logged in on a device. */
  const holders = new Map<string, Driver>();
  /** Until when the code of a forgotten password is good. */
  const codes = new Map<Driver, number>();
  /** The fleet of a single-fleet build, which joins without an invite code. */
  const ownSite = new Map<Driver, string>();

  const known = (login: unknown): Driver => {
    if (asText(login) === '') {
      throw new Refusal(ManagementResult.noLoginID, 'No login id');
    }
    const driver = accounts.driverByLogin(asText(login));
    if (!driver) {
      throw new Refusal(ManagementResult.unknownDriver, 'Unknown driver');
    }
    return driver;
  };

  const checkPassword = (driver: Driver, password: unknown): void => {
    const failed = failedLogins.get(driver) ?? { count: 0, lockedUntil: 0 };
    if (driver.status === AccountStatus.locked || failed.lockedUntil > Date.now()) {
      throw new Refusal(ManagementResult.locked, 'Account locked');
    }
    if (asText(password) === '') {
      throw new Refusal(ManagementResult.noPassword, 'No password');
    }
    if (password !== driver.password) {
      const count = failed.count + 1;
      const lockedUntil = count >= attemptsBeforeLock ? Date.now() + lockMs : 0;
      failedLogins.set(driver, { count: lockedUntil ? 0 : count, lockedUntil });
      throw new Refusal(ManagementResult.invalidPassword, 'Invalid password');
    }
    failedLogins.delete(driver);
  };

  const fleetFields = (membership: FleetMembership, origin: string): Fields => {
    const fleet = accounts.fleet(membership.fleetID);
    return {
      fleetID: membership.fleetID,
      fleetName: fleet?.fleetName,
      fleetURL: origin,
      urlAdminWS: `${origin}/AdminWS`,
      fleetSystemID: fleet?.fleetSystemID,
      lastLogin: membership.lastLogin,
    };
  };

  /** The session that a login or a join begins. */
  const session = (driver: Driver, membership: FleetMembership | undefined, origin: string): Fields => ({
    jwt: world.tokens.issue(
      {
        driverUserID: driver.driverUserID,
        fleetID: membership?.fleetID,
      },
      world.switches.tokenSeconds,
    ),
    driverUserID: driver.driverUserID,
    driverStatus: driver.status,
    urlDvla: `${origin}/VehicleRegistry`,
  });

  /** The fleet asked for, by its id or by the site id of a single-fleet build; else the one used last. */
  const chooseFleet = (driver: Driver, { fleetID, fleetSiteID }: Fields): FleetMembership | undefined => {
    const wanted =
      fleetID ?? accounts.fleets.find((fleet) => fleet.fleetSystemID === fleetSiteID)?.fleetID ?? fleetSiteID;
    if (wanted === undefined) {
      return byLastLogin(driver)[0];
    }
    const fleet = accounts.fleet(wanted);
    if (!fleet) {
      throw new Refusal(ManagementResult.invalidFleet, 'Invalid fleet');
    }
    const membership = accounts.membership(driver, fleet.fleetID);
    if (!membership && fleetID !== undefined) {
      throw new Refusal(ManagementResult.fleetNotLinked, 'Fleet not linked');
    }
    return membership;
  };

  const verificationSent = (driver: Driver, origin: string): Fields => ({
    ...session(driver, byLastLogin(driver)[0], origin),
    attemptsRemaining: 7,
    lockedUntil: new Date(Date.now() + 30_000).toISOString(),
  });

  return {
    unknownVerb: new Refusal(ManagementResult.unknownVerb, 'Invalid verb'),
    badRequest: new Refusal(ManagementResult.badRequest, 'Bad request'),
    noSession: new Refusal(ManagementResult.driverIDInvalid, 'No valid session'),
    results: codeAndText,

    open: {
      driverlogin: ({ body, origin }: Call) => {
        const driver = known(body['loginID']);
        if (asText(body['deviceID']) === '') {
          throw new Refusal(ManagementResult.noDeviceID, 'No device id');
        }
        if (body['driverUserID'] !== undefined && accounts.driverById(body['driverUserID']) !== driver) {
          throw new Refusal(ManagementResult.driverIDInvalid, 'Driver id and login id do not match');
        }
        if (driver.status === AccountStatus.blacklisted) {
          throw new Refusal(ManagementResult.blacklisted, 'Blacklisted');
        }
        checkPassword(driver, body['password']);
        holders.set(asText(body['deviceID']), driver);
        ownSite.set(driver, asText(body['fleetSiteID']));
        const membership = chooseFleet(driver, body);
        if (membership) {
          membership.lastLogin = new Date().toISOString();
        }
        return {
          ...session(driver, membership, origin),
          fleet: membership ? fleetFields(membership, origin) : null,
          verifyReq: 0,
          canDeleteDriver: true,
          mockGpsSignOffEnabled: false,
        };
      },

      listfleets: ({ body, origin }) => {
        const driver = accounts.driverById(body['driverUserID']);
        if (!driver) {
          throw new Refusal(ManagementResult.unknownDriver, 'Unknown driver');
        }
        if (driver.fleets.length === 0) {
          throw new Refusal(ManagementResult.noFleets, 'No fleets');
        }
        return { fleetList: driver.fleets.map((membership) => fleetFields(membership, origin)) };
      },

      driverregister: ({ body, origin }) => {
        const deviceID = asText(body['deviceID']);
        if (body['phoneNumber'] === undefined) {
          // A new code for the number that the driver on this device has still to confirm.
          const driver = holders.get(deviceID);
          if (driver?.status !== AccountStatus.registered) {
            throw new Refusal(ManagementResult.noPhone, 'No phone number');
          }
          return verificationSent(driver, origin);
        }
        const phone = asText(body['phoneNumber']);
        if (!/^\+?[\d\s]{5,}$/.test(phone)) {
          throw new Refusal(ManagementResult.invalidPhone, 'Invalid phone number');
        }
        if (accounts.driverByLogin(phone)) {
          throw new Refusal(ManagementResult.phoneTaken, 'User taken');
        }
        if (asText(body['password']).length < 6) {
          throw new Refusal(ManagementResult.noPassword, 'No password');
        }
        const driver = accounts.add({
          phone,
          password: asText(body['password']),
          status: AccountStatus.registered,
          fullname: '',
          email: '',
          dob: '',
          address: '',
          postcode: '',
          homeTelNo: '',
          mugshot: '',
          fleets: [],
        });
        holders.set(deviceID, driver);
        ownSite.set(driver, asText(body['fleetSiteID']));
        return verificationSent(driver, origin);
      },

      forgottenpassword: ({ body, origin }) => {
        const driver = known(body['loginID']);
        if (body['phase'] === 1) {
          if ((codes.get(driver) ?? 0) > Date.now()) {
            throw new Refusal(ManagementResult.codeStillValid, 'The last code is still valid');
          }
          codes.set(driver, Date.now() + 300_000);
          return {};
        }
        if (body['verifyCode'] !== recoveryCode || (codes.get(driver) ?? 0) < Date.now()) {
          throw new Refusal(ManagementResult.invalidVerifyCode, 'Invalid code');
        }
        if (body['phase'] === 2) {
          return {};
        }
        if (body['phase'] !== 3) {
          throw new Refusal(ManagementResult.phaseInvalid, 'Invalid phase');
        }
        driver.password = validPassword(body['newPassword']);
        codes.delete(driver);
        const [last] = byLastLogin(driver);
        return last ? { fleet: fleetFields(last, origin) } : {};
      },

      lockdown: ({ body }) => {
        const code = asText(body['lockDownCode']);
        const fleet = accounts.fleets.find((candidate) => candidate.lockDownCode === code);
        if (!fleet) {
          throw code === ''
            ? new Refusal(ManagementResult.lockDownCodeMissing, 'No code')
            : new Refusal(ManagementResult.lockDownCodeInvalid, 'Invalid code');
        }
        const vehicle = accounts.vehicles.find((candidate) => candidate.fleetID === fleet.fleetID);
        return { fleetID: fleet.fleetID, fleetName: fleet.fleetName, vehicleID: vehicle?.vehicleID };
      },
    },

    verbs: {
      driververify: ({ body }, { driver }) => {
        if (asText(body['verifyCode']) === '') {
          throw new Refusal(ManagementResult.noVerifyCode, 'No code');
        }
        if (body['verifyCode'] !== smsCode) {
          throw new Refusal(ManagementResult.invalidVerifyCode, 'Invalid code');
        }
        driver.status = AccountStatus.active;
        delete driver.confirmedPhone;
        return { driverStatus: driver.status, verifyReq: 0 };
      },

      driverjoin: ({ body, origin }, { driver }) => {
        const code = asText(body['inviteCode']).toUpperCase();
        const site = ownSite.get(driver);
        const fleet = accounts.fleets.find((candidate) =>
          code === '' ? candidate.fleetSystemID === site : candidate.inviteCode === code,
        );
        if (!fleet) {
          throw code === ''
            ? new Refusal(ManagementResult.noInviteCode, 'No invite code')
            : new Refusal(ManagementResult.invalidInviteCode, 'Invalid invite code');
        }
        const membership =
          accounts.membership(driver, fleet.fleetID) ?? accounts.join(driver, fleet.fleetID, code !== '');
        return { ...session(driver, membership, origin), fleetList: fleetFields(membership, origin) };
      },

      getdetails: (_, { driver }) => ({ demographic: detailsOf(driver) }),
      setdetails: ({ body }, { driver }) => {
        changeDetails(world, driver, isFields(body['demographic']) ? body['demographic'] : {});
        return {};
      },
      setpassword: ({ body }, { driver }) => {
        checkPassword(driver, body['currentPassword']);
        if (body['newPassword'] === driver.password) {
          throw new Refusal(ManagementResult.passwordAlreadySet, 'The new password is the old one');
        }
        driver.password = validPassword(body['newPassword']);
        return {};
      },
      // Which group of the control centre the driver talks to; the demo has one voice for all.
      setdespatchgroup: () => ({}),
      driverdelete: ({ body }, { driver }) => {
        if (body['password'] !== driver.password) {
          throw new Refusal(ManagementResult.deleteWrongPassword, 'Wrong password');
        }
        accounts.remove(driver);
        return {};
      },
    },
  };
}

function byLastLogin(driver: Driver): FleetMembership[] {
  return driver.fleets.toSorted((one, other) => other.lastLogin.localeCompare(one.lastLogin));
}

function validPassword(password: unknown): string {
  const text = asText(password);
  if (text.length < 6) {
    throw new Refusal(ManagementResult.newPasswordInvalid, 'The new password is too short');
  }
  return text;
}
