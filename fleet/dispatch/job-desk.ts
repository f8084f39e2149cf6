import { micro, places, roadMetres } from '../data/places.ts';
import { wayThroughTown } from '../map/town.ts';
import { Refusal } from '../refusal.ts';
import { asList, asNumber, asText, type Fields } from '../values.ts';
import type { World } from '../world.ts';
import type { Handlers } from './handler.ts';
import { JobError, offerAddress } from './job-book.ts';
import { asWaitAndReturn, withDestination, withVias } from './job-changes.ts';
import { ordinalOf, stops } from './job-templates.ts';
import { withRegister } from './passenger-register.ts';
import { leaveQueue } from './queue-desk.ts';

/** Offers, progress, changes and the end of jobs. */
export function jobDesk(world: World): Handlers {
  const { jobs } = world;
  return {
    AC: (shift, { body }) => {
      jobs.accept(shift, body['JN']);
      leaveQueue(world, shift);
    },
    RE: (shift, { body, address }) => {
      const job = jobs.find(body['JN']);
      if (!job || address !== offerAddress(job)) {
        throw new Refusal(JobError.general, 'The rejection does not carry the address of an offer');
      }
      jobs.reject(shift, body['JN']);
    },
    FOJACC: (shift, { body }) => void jobs.accept(shift, body['JN']),
    FOJREJ: (shift, { body }) => jobs.reject(shift, body['JN']),
    AA: (shift, { body }) => jobs.progress(shift, body),
    PO: (shift, { body }) => jobs.progress(shift, body),
    PD: (shift, { body }) => {
      if (asNumber(body['JN']) === undefined) {
        // A street hire: the fleet has made no job of it, or the phone has not heard of that yet.
        shift.onStreetHire = false;
        const hire = jobs.of(shift, 'active');
        if (hire?.kind === 'streetHire') {
          jobs.complete(shift, { ...body, JN: hire.number });
        }
        return;
      }
      const job = jobs.complete(shift, body);
      if (paysByCard(job.fields, body)) {
        shift.device.answer({
          id: 'CCA',
          body: { JN: body['MI'] ?? body['JN'], CCAO: true, CCAT: 'AUTH 204917' },
        });
      }
    },
    STH: (shift) => {
      shift.onStreetHire = true;
      leaveQueue(world, shift);
    },
    ACJ: (shift, { body }) => {
      if (shift.onStreetHire) {
        shift.onStreetHire = false;
        jobs.createFromStreetHire(shift, body['FAAT'] === true);
      }
    },
    ANS: (shift, { body }) =>
      jobs.cancel(shift, jobs.active(shift, body['JN']), 'Thank you, the passenger has not shown up', {
        restorePosition: true,
      }),
    VIARQ: (shift, { body }) => {
      const job = jobs.active(shift, body['JN']);
      const changes = withVias(job, body);
      return () => jobs.update(shift, job, changes);
    },
    SD: (shift, { body }) => {
      const job = jobs.of(shift, 'active');
      if (job && asNumber(body['JN']) !== undefined) {
        jobs.update(shift, job, withDestination(job, body));
      }
    },
    PCR: (shift, { body }) => {
      const job = jobs.active(shift, body['JN']);
      // Without a destination, the passenger gets out where the driver is.
      const here = { ...(shift.position ?? places[0]), address: 'Set down', postcode: 'AB1 1AA' };
      jobs.update(shift, job, withDestination(job, { ...stops('D', [here]), ...body }));
    },
    WARRQ: (shift, { body }) => {
      const job = jobs.active(shift, body['JN']);
      jobs.update(shift, job, asWaitAndReturn(job));
    },
    // A register may come late, from a phone that had no link when the job ended.
    PXRG: (shift, { body }) => {
      const job = jobs.ownedBy(shift, body['JN']);
      if (!job) {
        throw new Refusal(JobError.general, 'This was not your job');
      }
      job.fields = withRegister(job.fields, body);
    },
    // Each journey has its own; they are taken in the order of the way.
    TKN: (shift, { body }) => {
      const job = jobs.active(shift, body['JN']);
      const asked = asList(job.fields['AFT']);
      const next = asked.indexOf(true);
      job.fields = { ...job.fields, AFT: asked.map((isAsked, index) => isAsked && index !== next) };
    },
    ROQ: (shift, { body }) => shift.device.answer({ id: 'ROP', body: route(body) }),
    TSARQ: (shift) =>
      shift.device.answer({
        id: 'TSARP',
        body: { SUAT: 'demo-terminal-token', SUATE: 3600, SUAEI: 0, SUAED: '' },
      }),
  };
}

/** The payment that the driver took may differ from the one that was booked. */
function paysByCard(fields: Fields, body: Fields): boolean {
  const booked = asList(fields['PM'])[ordinalOf(fields, body['MI'])] ?? fields['PM'];
  return asText(body['PM'] ?? booked) === 'CCARD';
}

/** The way through the town, as the map page has it. */
function route({ PLA, PLO, DLA, DLO, JN }: Fields): Fields {
  const [fromLatitude = 0, fromLongitude = 0, toLatitude = 0, toLongitude = 0] = [PLA, PLO, DLA, DLO].map(
    (value) => (asNumber(value) ?? 0) / 1e6,
  );
  const from = { latitude: fromLatitude, longitude: fromLongitude };
  const to = { latitude: toLatitude, longitude: toLongitude };
  const way = wayThroughTown(from, to);
  const metres = roadMetres(from, to);
  return {
    PJN: JN,
    TDM: metres,
    TDU: Math.round(metres / 8),
    LA: way.map(({ latitude }) => micro(latitude)),
    LO: way.map(({ longitude }) => micro(longitude)),
  };
}
