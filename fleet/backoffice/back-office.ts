/*
 * Finds the service for a request's path, runs the wanted verb and turns the outcome into a JSON
 * reply, noting what comes in and what goes out in the journal. `answer` parses the text and lets
 * the interference lose, delay or replace the exchange before `perform` runs; `call` then chooses
 * between open verbs and those that need a session. Refusals travel as exceptions up to `perform`,
 * which turns them into the service's own result fields. `serves` has to be asked first, since
 * `answer` takes the path as known.
 */
import type { Interference } from '../control/interference.ts';
import type { Journal } from '../control/journal.ts';
import { json, type Reply } from '../http/reply.ts';
import { Refusal } from '../refusal.ts';
import { isFields, own, type Fields } from '../values.ts';
import type { World } from '../world.ts';
import { addressSearch } from './address-search.ts';
import { administration, vehicleRegistry } from './administration.ts';
import { chatMail, chatPolling } from './chat-mail.ts';
import { driverManagement } from './driver-management.ts';
import { driverPortal } from './driver-portal.ts';
import { Bank } from './e-commerce.ts';
import { reports } from './reports.ts';
import { codeAlone, type Call, type Service, type Session } from './service.ts';

export interface BackOfficeRequest {
  readonly path: string;
  readonly verb: string;
  readonly text: string;
  readonly origin: string;
  readonly authorization: string | undefined;
}

/** All services behind HTTPS, each at its path: a verb in the query, JSON in and out. */
export class BackOffice {
  readonly bank: Bank;
  private readonly world: World;
  private readonly journal: Journal;
  private readonly interference: Interference;
  private readonly services: Readonly<Record<string, Service>>;

  constructor(world: World, journal: Journal, interference: Interference) {
    this.world = world;
    this.journal = journal;
    this.interference = interference;
    this.bank = new Bank(world);
    this.services = {
      '/DrvManWS': driverManagement(world),
      '/chatmail': chatMail(world),
      '/chatmailpoll': chatPolling(world),
      '/DriverDashboard/DrvPortISAPI.dll': driverPortal(world),
      '/Ecommerce': this.bank.service,
      '/AddressSearchWS': addressSearch,
      '/AddressSearchWS-google': addressSearch,
      '/ReportsWS': reports(world),
      '/AdminWS': administration(world),
      '/VehicleRegistry': vehicleRegistry,
      '/hubtrack': tracking,
    };
  }

  serves(path: string): boolean {
    // Own keys alone count, so an inherited name such as `constructor` is not taken for a service.
    return Object.hasOwn(this.services, path);
  }

  /** The reply, or nothing when the request is to stay without one. */
  async answer(request: BackOfficeRequest): Promise<Reply | undefined> {
    const { verb } = request;
    const service = this.services[request.path] as Service;
    const body = parse(request.text);
    const disturbance = this.interference.next(verb);
    const lost = disturbance?.lose === true;
    // The raw text is noted when it gives no usable body. This comes before any delay, so entries
    // keep the order of arrival.
    this.note('in', verb, body ?? request.text, lost ? 'lost on the way' : undefined);
    if (lost) {
      return undefined;
    }
    // Zero counts as no delay. `unref` keeps a waiting timer from holding the process open.
    if (disturbance?.delayMs) {
      await new Promise((resolve) => setTimeout(resolve, disturbance.delayMs).unref());
    }
    if (disturbance?.status !== undefined) {
      this.note('out', verb, {}, `HTTP ${disturbance.status}`);
      return { status: disturbance.status };
    }
    // A prepared reply stands in for the service, whose verb then does not run.
    const reply = disturbance?.reply ?? this.perform(service, request, body, disturbance?.refuse);
    this.note('out', verb, reply);
    return json(reply);
  }

  private perform(
    service: Service,
    { verb, origin, authorization }: BackOfficeRequest,
    body: Fields | undefined,
    refuse: { code: number; text: string } | undefined,
  ): Fields {
    try {
      // Thrown inside the `try`, a forced refusal takes the same shape as one from a verb. It
      // comes before the body check and so wins over a bad body.
      if (refuse) {
        throw new Refusal(refuse.code, refuse.text);
      }
      if (!body) {
        throw service.badRequest;
      }
      return this.call(service, { verb, body, origin }, authorization);
    } catch (failure) {
      if (failure instanceof Refusal) {
        return service.results.refuse(failure);
      }
      // Any other failure rejects `answer`, and no `out` entry is written.
      throw failure;
    }
  }

  private call(service: Service, call: Call, authorization: string | undefined): Fields {
    // Open verbs come first and run without the authorization being read. In both branches the
    // verb's fields are spread last, so they can override the success fields.
    const open = own(service.open, call.verb);
    if (open) {
      return { ...service.results.success, ...open(call) };
    }
    const perform = own(service.verbs, call.verb);
    if (!perform) {
      throw service.unknownVerb;
    }
    const session = this.sessionOf(authorization);
    // A known driver without a fleet gets through only where the service needs none; otherwise the
    // outcome is the same as without a session.
    if (session && (session.fleet || !service.needsFleet)) {
      return { ...service.results.success, ...perform(call, session) };
    }
    if (service.noSession instanceof Refusal) {
      throw service.noSession;
    }
    return service.noSession;
  }

  private sessionOf(authorization = ''): Session | undefined {
    // `Bearer abc` gives `abc`, in upper or lower case; a missing or different header gives
    // undefined.
    const claims = this.world.tokens.read(/^bearer (.+)$/i.exec(authorization)?.[1]);
    const driver = this.world.accounts.driverById(claims?.driverUserID);
    const fleet = driver && this.world.accounts.membership(driver, claims?.fleetID);
    return driver && { driver, fleet };
  }

  private note(direction: 'in' | 'out', name: string, body: unknown, note?: string): void {
    this.journal.record({ kind: 'request', direction, name, body, note });
  }
}

/** Where vehicles are; the journal is all that is kept. */
const tracking: Service = {
  unknownVerb: new Refusal(1),
  badRequest: new Refusal(3),
  noSession: new Refusal(7),
  results: codeAlone,
  verbs: { zorvtrack: () => ({}) },
};

function parse(text: string): Fields | undefined {
  try {
    const body: unknown = JSON.parse(text);
    return isFields(body) ? body : undefined;
  } catch {
    return undefined;
  }
}
