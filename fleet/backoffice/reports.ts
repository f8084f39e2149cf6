/*
 * Answers the back office's report verb by building weekly pay statements from a driver's past
 * jobs. The requested dates are parsed first, then the range is walked from one Sunday night to
 * the next, and each week's completed jobs are turned into one row. The reply is a table: column
 * names, column types and rows of values in the same order as the names. Nothing is stored, so a
 * statement is worked out again for each request.
 */
import { Refusal } from '../refusal.ts';
import { asText, isFields, type Fields } from '../values.ts';
import type { World } from '../world.ts';
import { allJobsOfDay, PaymentFlag, startOfDay, sum } from './past-jobs.ts';
import { codeAlone, type Service } from './service.ts';

const ReportResult = { unknownVerb: 2, badRequest: 4, invalidUser: 6, notFound: 8 } as const;
const statementSummary = '1_DriverStatementSummary';

/** Runs the fleet's one report: the driver's weekly pay statements, each cut off on a Sunday night. */
export const reports = (world: World): Service => ({
  needsFleet: true,
  unknownVerb: new Refusal(ReportResult.unknownVerb),
  badRequest: new Refusal(ReportResult.badRequest),
  noSession: new Refusal(ReportResult.invalidUser),
  results: codeAlone,
  verbs: {
    run: ({ body }, { driver }) => {
      if (body['report'] !== statementSummary) {
        throw new Refusal(ReportResult.notFound);
      }
      const start = dateOf(body['parameters'], 'Start Date');
      // A later end date is cut to the present, so the week still running has no statement yet.
      const end = Math.min(dateOf(body['parameters'], 'End Date'), Date.now());
      const statements: Fields[] = [];
      // One millisecond past a cut-off is already Monday, which makes the next call land on the
      // following Sunday. Without the added 1 the loop would stay on the same week.
      for (let cutOff = sundayNight(start); cutOff <= end; cutOff = sundayNight(cutOff + 1)) {
        statements.push(statement(world, driver.driverUserID, cutOff));
      }
      // The names come from a statement of the first week, even if no week is reported, so an
      // empty table still has its columns.
      const columns = Object.keys(statement(world, driver.driverUserID, sundayNight(start)));
      // A column's type hangs on its name: an ending in `Date` means `DateTime`, anything else
      // `Float`. Weeks without a completed job are dropped, as their fixed deduction would
      // otherwise still show.
      return {
        results: [
          {
            colNames: columns,
            colTypes: columns.map((column) => (column.endsWith('Date') ? 'DateTime' : 'Float')),
            rows: statements
              .filter((row) => row['Total Worked Minutes'] !== 0)
              .map((row) => columns.map((column) => row[column])),
          },
        ],
      };
    },
  },
});

function dateOf(parameters: unknown, name: string): number {
  const parameter = Array.isArray(parameters)
    ? parameters.filter(isFields).find((candidate) => candidate['name'] === name)
    : undefined;
  const time = Date.parse(asText(parameter?.['value']));
  // An unreadable end date would otherwise end the loop at once and pass for an empty report.
  if (Number.isNaN(time)) {
    throw new Refusal(ReportResult.badRequest);
  }
  return time;
}

/** The last moment of the week that a time lies in. */
function sundayNight(time: number): number {
  // Sunday is day 0: a Wednesday (3) moves on by 4 days, and a Sunday by 7 % 7 = 0, so it stays in
  // its own week.
  const date = new Date(startOfDay(time));
  date.setDate(date.getDate() + ((7 - date.getDay()) % 7));
  return date.setHours(23, 59, 59, 999);
}

function statement(world: World, driverUserID: number, cutOff: number): Fields {
  // Counts back from the cut-off day, index 0 being Sunday and 6 the Monday before. Each step
  // makes a new date because `setDate` changes the one it is called on.
  const jobs = Array.from({ length: 7 }, (_, index) => {
    const day = new Date(startOfDay(cutOff));
    return allJobsOfDay(world, driverUserID, day.setDate(day.getDate() - index));
  })
    .flat()
    .filter((job) => job.state === 'completed');
  const pounds = (payment: PaymentFlag): number => sum(jobs, payment) / 100;
  const count = (payment: PaymentFlag): number => jobs.filter((job) => job.payment === payment).length;
  // The ID is derived from week and driver, so asking again gives the same one: week 2900 and
  // driver 7 make 290007. Worked time is estimated from the number of jobs, so 3 jobs count as 123
  // minutes.
  return {
    'Statement ID': Math.round(cutOff / 604_800_000) * 100 + driverUserID,
    'Created Date': new Date(cutOff + 6 * 3_600_000).toISOString(),
    'Cut-Off Date': new Date(cutOff).toISOString(),
    'Total Worked Minutes': jobs.length * 41,
    'Cash Collected': pounds(PaymentFlag.cash),
    'Card Credit': pounds(PaymentFlag.card),
    'Account Credit': pounds(PaymentFlag.account),
    'Total Deductions': -45,
    'Card Tips': count(PaymentFlag.card) * 0.5,
    'Cash Expenses': 0,
    'Card Expenses': 0,
    'Account Expenses': 0,
    'Cash Jobs': count(PaymentFlag.cash),
    'Card Jobs': count(PaymentFlag.card),
    'Account Jobs': count(PaymentFlag.account),
    'Total Expenses Jobs': 0,
  };
}
