import type { Fields } from '../values.ts';

/**
 * The settings that a driver gets at sign-on, by their wire keys; the queues are added when it is sent.
 * They take a driver through a whole job without extra questions.
 */
export const defaultConfig: Readonly<Fields> = {
  CC: 'GBR',
  // Position reports: every 30 seconds or 200 metres.
  GRF: 30,
  GRD: 200,
  // Offers: seconds to answer, and what they show. Whoever tries the app may leave many unanswered.
  JOT: 15,
  FOJOT: 15,
  MRE: 1000,
  SBM: 10,
  JSR: 'Y',
  JPA: 'Y',
  JSD: 'Y',
  JSPT: 'Y',
  JST: 'Y',
  JSP: 'Y',
  JSC: 'Y',
  JSF: 'Y',
  JSA: 'Y',
  JSDN: 'Y',
  // The job. No step asks for a distance: whoever tries it need not drive, nor be in the right country.
  // No cash job ends before the fare is typed in.
  ECF: 'Y',
  BOA: 'Y',
  SPT: 'Y',
  SQNWA: true,
  JNU: 'Y',
  JNA: 'Y',
  JUS: 'Y',
  AACN: 'Y',
  EDAVE: true,
  SDA: 'Y',
  AWARJ: true,
  FME: true,
  FMF: 'Y',
  AP: ['Nobody at the address', 'Wrong address', 'Delayed by traffic'],
  PP: ['Passenger unwell', 'Change of destination', 'Vehicle breakdown'],
  PRNS: ['Ill', 'Nobody at the door', 'Has another ride'],
  // Without a distance there is no automatic no-show.
  AND: 1_000_000,
  CND: 1_000_000,
  // Street hires become jobs of the fleet.
  SFD: 'Y',
  CSR: 'Y',
  SBR: 'Y',
  GHE: 'Y',
  SEB: 'Y',
  // Queues: refreshed every 15 seconds, with their counts and lists, and bidding.
  ARQ: 'Y',
  QUR: 15,
  SQT: 'Y',
  SQA: 'Y',
  SQUJ: 'Y',
  SQBD: 'Y',
  AB: 'Y',
  ABLR: 'Y',
  UBJS: 'Y',
  SHBKE: true,
  SHBKDM: 10,
  SHBKIV: 30,
  // The map page, which `map/` is: a path of this server until it is sent.
  GGLMPK: 'demo',
  GGLMPURL: '/map/{version}',
  // Messages.
  MO: ['On my way', 'Stuck in traffic', 'Please call me'],
  CMNE: true,
  SSTD: true,
};
