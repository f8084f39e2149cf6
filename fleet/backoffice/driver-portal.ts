import { roadMetres } from '../data/places.ts';
import type { Booking } from '../dispatch/diary.ts';
import { earned } from '../dispatch/job-book.ts';
import { jobFields, stopsOf } from '../dispatch/job-templates.ts';
import { Refusal } from '../refusal.ts';
import { asList, asNumber, asText, isFields, type Fields } from '../values.ts';
import type { World } from '../world.ts';
import { documentVerbs } from './documents.ts';
import { figureVerbs } from './figures.ts';
import type { PortalAccount } from './portal-accounts.ts';
import { codeAlone, type Service, type Session } from './service.ts';

export const PortalResult = { badRequest: 4, badToken: 7, noTarget: 11, unknownVerb: 4 } as const;

/** The fleet's driver portal: what a driver may see, has set and has earned. */
export function driverPortal(world: World): Service {
  const account = ({ driver, fleet }: Session): PortalAccount =>
    world.portal.of(driver.driverUserID, fleet?.fleetID ?? 0);

  return {
    needsFleet: true,
    unknownVerb: new Refusal(PortalResult.unknownVerb),
    badRequest: new Refusal(PortalResult.badRequest),
    noSession: new Refusal(PortalResult.badToken),
    results: codeAlone,
    verbs: {
      ...figureVerbs(world),
      ...documentVerbs(world, account),

      credentials: (_, { driver }) => ({
        pages: [
          'earnings',
          'ratings',
          'jobstats',
          'advancejobs',
          'financial',
          'selfAllocatedJobs',
          'documents',
        ],
        showOperator: true,
        stripeApiKey: 'pk_test_demo',
        driverID: driver.driverUserID,
        links: [],
        driverMultiDocs: false,
        vehicleMultiDocs: false,
      }),
      financial: (_, session) => {
        const { balance, ledger } = account(session);
        return {
          balance: balance / 100,
          balanceAbsStr: `£${(Math.abs(balance) / 100).toFixed(2)}`,
          ledgers: ledger,
          cardNumber: 'xxxxxxxxxxxx4242',
          cardToken: 'pm_demo_4242',
          allowPayment: true,
          paymentMethod: 1,
        };
      },

      getdriverproperties: (_, session) => account(session).properties,
      setdriverproperties: ({ body }, session) => {
        const { properties } = account(session);
        for (const [name, change] of Object.entries(body)) {
          if (!Object.hasOwn(properties, name) || !isFields(change)) {
            throw new Refusal(PortalResult.badRequest);
          }
          properties[name] = { ...properties[name], ...change };
        }
        return {};
      },
      getdrivervehicles: (_, { driver, fleet }) => ({
        availableVehicles: world.accounts.vehiclesOf(driver, fleet?.fleetID),
      }),
      setdriverdevicedetails: ({ body }, session) => {
        account(session).device = body;
        return {};
      },

      getearningstarget: (_, session) => {
        const { target } = account(session);
        if (!target) {
          throw new Refusal(PortalResult.noTarget);
        }
        return {
          targetDate: target.date.toISOString(),
          targetAmount: target.amount,
          earnings: earnedSince(world, session, target.since),
        };
      },
      setearningstarget: ({ body }, session) => {
        const amount = asNumber(body['targetAmount']) ?? 0;
        const date = compactDate(asText(body['targetDate']));
        if (!date) {
          throw new Refusal(PortalResult.badRequest);
        }
        if (amount > 0) {
          account(session).target = { date, amount, since: Date.now() };
        } else {
          delete account(session).target;
        }
        return {};
      },

      advancejobs: (_, session) => ({
        ...shown,
        jobs: world.diary.of(account(session)).map((booking) => ({
          ...advertisement(booking),
          pickupTime: new Date(booking.pickupTime).toISOString(),
        })),
      }),
      selfAllocatedJobs: ({ body }, session) => {
        const { claimingOpensAt } = world.switches;
        if (claimingOpensAt) {
          return { displayWaitTime: claimingOpensAt, waitTimeMS: 1_800_000 };
        }
        const driver = account(session);
        const wanted = asText(body['pickupPostcode']).toUpperCase();
        return {
          ...shown,
          showDuration: true,
          jobs: world.diary
            .openTo(driver)
            .filter(({ pickup }) => pickup.postcode.includes(wanted))
            // A job that the driver has stays on the list, marked as taken.
            .map((booking) => ({
              ...advertisement(booking),
              isPreAllocated: world.diary.has(driver, booking),
            })),
        };
      },
      driverAllocatedJob: ({ body }, session) => {
        const isClaimed = world.diary.claim(account(session), body['jobID']);
        return { allocError: !isClaimed, responseText: isClaimed ? '' : 'Another driver was faster' };
      },
    },
  };
}

/** What the fleet lets a driver see of a job beforehand. */
const shown = {
  showVias: true,
  showDropoff: true,
  showPoints: true,
  showEarnings: true,
  showPaymentMethod: true,
  showDriverCharges: true,
  showAccountDetails: true,
  currencySymbol: '£',
};

/** A job as the portal shows it: the same that the driver will be offered. */
function advertisement({ number, kind, pickupTime, ...trip }: Booking): Fields {
  const fields = jobFields(kind, number, trip);
  const stops = stopsOf(fields);
  const addresses = stops.map(({ address, postcode }) => `${address}, ${postcode}`);
  const metres = stops.slice(1).reduce((sum, stop, index) => sum + roadMetres(stops[index], stop), 0);
  const [basis, chargeName, amount] = asText(asList(fields['CG'])[0]).split('¦');
  const price = basis === '0' ? `£${amount}` : '';
  return {
    jobID: number,
    displayPickupTime: portalTime(new Date(pickupTime)),
    displayPickupAddress: addresses[0],
    displayViaAddress: addresses.slice(1, -1),
    displayDropoffAddress: addresses.at(-1),
    displayEstimatedDuration: `${Math.max(5, Math.round(metres / 450))} min`,
    displayDriverPoints: Math.ceil(metres / 1000),
    displayDriverEarningsFormatted: price,
    displayDriverAttributes: '',
    displayVehicleAttributes: fields['JA'] ?? '',
    displayPaymentMethod: fields['PM'] === 'CCARD' ? 'CARD' : fields['PM'],
    displayDriverCharges: price ? [{ chargeName, chargeAmmountFormatted: price }] : [],
    displayAccFullName: fields['AN'] ?? '',
    displayAccShortName: fields['AID'] ?? '',
    displayJobTypeName: 'Standard',
  };
}

/** "14:05 Mon 03/07/2023" */
function portalTime(time: Date): string {
  const part = (options: Intl.DateTimeFormatOptions): string => time.toLocaleString('en-GB', options);
  const clock = part({ hour: '2-digit', minute: '2-digit', hourCycle: 'h23' });
  const date = part({ day: '2-digit', month: '2-digit', year: 'numeric' });
  return `${clock} ${part({ weekday: 'short' })} ${date}`;
}

function earnedSince(world: World, { driver }: Session, since: number): number {
  return world.jobs.jobs
    .filter((job) => job.driverUserID === driver.driverUserID && job.changedAt >= since)
    .reduce((total, job) => total + earned(job), 0);
}

/** YYMMDDHHmmss in local time. */
function compactDate(text: string): Date | undefined {
  const parts = /^(\d\d)(\d\d)(\d\d)(\d\d)(\d\d)(\d\d)$/.exec(text)?.slice(1).map(Number);
  if (!parts) {
    return undefined;
  }
  const [year = 0, month = 1, day = 1, hours = 0, minutes = 0, seconds = 0] = parts;
  return new Date(2000 + year, month - 1, day, hours, minutes, seconds);
}
