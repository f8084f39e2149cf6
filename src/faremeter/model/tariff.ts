import { FareMeterTariffDefinition } from '../../jobs/model/job-record';

/** A part of a tariff, which charges its fare step at the beginning of each of its steps. */
export interface TariffBand {
  /** Pence. */
  readonly fareStep: number;
  /** How far a step goes, in metres and in seconds. */
  readonly distance: number;
  readonly time: number;
  /** The number of steps before the next band. */
  readonly repeatCount: number;
}

export interface Tariff {
  readonly definition: FareMeterTariffDefinition;
  readonly bands: readonly TariffBand[];
  /** What counts while the driver has the meter in waiting mode; without any the other bands do. */
  readonly waitingTimeBands: readonly TariffBand[];
  /** Time counts only while the driver has the meter in waiting mode. */
  readonly canUseWaitingMode: boolean;
}

/** At the end of the bands: the tariff has a waiting mode. */
const waitingModeMarker = '/@';

/** The distance or time of a band that is never used up: beyond any journey, yet exact when it is added to a time. */
const NEVER = 9_900_000_000;

/** The last band goes on for the rest of the journey. */
const ENDLESS = 999_999_999;

export function parseTariff(definition: FareMeterTariffDefinition): Tariff {
  const { defaultTariff, waitingTimeTariff } = definition;
  const canUseWaitingMode = defaultTariff.endsWith(waitingModeMarker);
  const bandText = canUseWaitingMode ? defaultTariff.slice(0, -waitingModeMarker.length) : defaultTariff;
  return {
    definition,
    bands: parseBands(bandText, ([fareStep, distance, time, repeat]) =>
      band(fareStep, distance, time, repeat),
    ),
    waitingTimeBands: canUseWaitingMode
      ? parseBands(waitingTimeTariff ?? '', ([fareStep, time, repeat]) => band(fareStep, '', time, repeat))
      : [],
    canUseWaitingMode,
  };
}

export function isSameTariff({ definition: a }: Tariff, { definition: b }: Tariff): boolean {
  return a.defaultTariff === b.defaultTariff && (a.waitingTimeTariff ?? '') === (b.waitingTimeTariff ?? '');
}

function parseBands(text: string, parse: (fields: string[]) => TariffBand): TariffBand[] {
  const bands = text
    .split(';')
    .filter((segment) => segment.trim())
    .map((segment) => parse(segment.split('/')));
  return bands.map((item, index) => (index === bands.length - 1 ? { ...item, repeatCount: ENDLESS } : item));
}

function band(fareStep = '', distance = '', time = '', repeatCount = ''): TariffBand {
  return {
    fareStep: parseInt(fareStep, 10) || 0,
    distance: extent(distance),
    time: extent(time),
    repeatCount: Math.max(1, parseInt(repeatCount, 10) || 1),
  };
}

function extent(field: string): number {
  const value = parseFloat(field.replace(',', '.'));
  return value >= 1 ? value : NEVER;
}
