import { ReportPeriod } from '../../backoffice/model/driver-portal';
import { groupByDay, JobHistoryEntry, toMainUnit } from './job-history';
import { readStatements } from './pay-statement';
import { describeWeek, reportingWeek } from './reporting-week';
import { canGoBack, canGoForward, moveWindow, StatementIndex } from './statement-index';

afterEach(() => void vi.useRealTimers());

it.each([
  ['Monday', '2021-03-15', 0, 0],
  ['Wednesday', '2021-03-17', 0, 2],
  ['Sunday', '2021-03-21', 0, 6],
  ['Sunday', '2021-03-21', 2, 20],
])('a week seen on a %s (%s), %i weeks back, begins on its Monday', (_, today, weeks, begin) => {
  vi.useFakeTimers({ now: new Date(`${today}T10:00`) });
  expect(reportingWeek(weeks)).toEqual({ begin, duration: 7, type: ReportPeriod.DAY });
});

it('names a week by its Monday and Sunday, also across a change of the clocks', () => {
  vi.useFakeTimers({ now: new Date('2021-04-07T00:30') });
  expect(describeWeek(reportingWeek(2), '[DD/MM/YY] - [DD/MM/YY]')).toBe('22/03/21 - 28/03/21');
});

it('lists each past job once, under its day, with what it brought', () => {
  const job = (jobID: number, pickupTime: string, earnings?: number): JobHistoryEntry => ({
    jobID,
    pickupTime,
    earnings,
    status: 'Complete',
    paymentMethod: 1,
  });
  const jobs = [
    job(3, '2021-03-02T00:30:00', 1250),
    job(2, '2021-03-01T23:30:00'),
    job(3, '2021-03-02T00:30:00', 1250),
    job(1, '2021-03-02T00:10:00', 99),
  ];
  expect(
    groupByDay(jobs.map(toMainUnit)).map(({ id, group }) => [
      id,
      group.map(({ jobID, earnings }) => [jobID, earnings]),
    ]),
  ).toEqual([
    [
      '2021-03-02',
      [
        [3, 12.5],
        [1, 0.99],
      ],
    ],
    ['2021-03-01', [[2, null]]],
  ]);
});

describe('the pay statements', () => {
  const row: Record<string, unknown> = {
    'Statement ID': 7,
    'Cut-Off Date': '2024-03-31T22:59:59.999Z',
    'Cash Collected': 12.1,
    'Card Credit': '30.20',
    'Account Credit': 5.05,
    'Total Deductions': -7.35,
    'Card Jobs': 3,
  };

  it.each([
    ['as the report has them', Object.keys(row)],
    ['the other way round', Object.keys(row).reverse()],
  ])('are the same with the columns %s', (_, colNames) => {
    const [statement] = readStatements([{ colNames, rows: [colNames.map((name) => row[name])] }]);
    expect(statement).toMatchObject({ takeHome: 40, card: { jobs: 3, amount: 30.2 }, tips: 0 });
    expect(statement.cutoffDate).toEqual(new Date('2024-03-31T22:59:59.999Z'));
  });

  it('come newest first, whichever table they stand in', () => {
    const tables = ['2024-03-03', '2024-03-17', '2024-03-10'].map((date) => ({
      colNames: ['Cut-Off Date'],
      rows: [[date]],
    }));
    expect(readStatements(tables).map(({ cutoffDate }) => cutoffDate.getDate())).toEqual([17, 10, 3]);
  });

  it('lead back as far as the driver has worked, and forward to today', () => {
    vi.useFakeTimers({ now: new Date('2024-08-31T12:00') });
    const statements = readStatements([
      { colNames: ['Cut-Off Date'], rows: [['2024-08-25'], ['2024-08-18']] },
    ]);
    const index = (start: string, end: string, driverStartDate: string | null): StatementIndex => ({
      statements,
      start: new Date(start),
      end: new Date(end),
      driverStartDate: driverStartDate === null ? null : new Date(driverStartDate),
      canShowTips: false,
    });
    const newest = index('2024-02-29T00:00', '2024-08-31T23:59:59.999', '2024-03-05');
    expect([canGoBack(newest, 0), canGoBack(newest, 1)]).toEqual([true, false]);
    expect([canGoForward(newest, 0), canGoForward(newest, 1)]).toEqual([false, true]);
    expect(canGoBack({ ...newest, driverStartDate: new Date('2020-01-01') }, 1)).toBe(true);
    expect(canGoBack({ ...newest, driverStartDate: null }, 0)).toBe(false);
    const before = moveWindow(newest, -1);
    expect(before).toEqual({ start: new Date('2023-08-29T00:00'), end: new Date('2024-02-29T23:59:59.999') });
    expect(canGoForward({ ...newest, ...before }, 0)).toBe(true);
  });
});
