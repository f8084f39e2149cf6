import type { AddressInfo } from 'node:net';
import { BackOffice } from './backoffice/back-office.ts';
import { Tokens } from './backoffice/tokens.ts';
import { ControlAddress } from './control/control-address.ts';
import { Interference } from './control/interference.ts';
import { Journal } from './control/journal.ts';
import { Chatter } from './dispatch/chatter.ts';
import { DispatchServer } from './dispatch/dispatch-server.ts';
import { Initiative } from './dispatch/initiative.ts';
import { StaticFiles } from './http/static-files.ts';
import { createWebServer } from './http/web-server.ts';
import { World, type Switches } from './world.ts';

export interface FleetOptions extends Partial<Switches> {
  /** 0 takes any free port. */
  readonly port?: number;
  /** Whom it listens to: this machine alone, unless another of its addresses is named. */
  readonly host?: string;
  /** The built app. */
  readonly app?: string;
}

export interface RunningFleet {
  /** The address of everything: the app, the back office and, under `/control/`, the controls. */
  readonly url: string;
  readonly port: number;
  stop(): Promise<void>;
}

/** Silent unless asked: tests want nothing to happen by itself. */
const quiet: Switches = {
  offers: false,
  offerAfterSeconds: 8,
  talk: false,
  moveUpSeconds: 0,
  approveAfterSeconds: 45,
  tokenSeconds: 12 * 3600,
  acknowledgementLevel: 0,
  claimingOpensAt: '',
};

/** Starts a fleet with a state of its own; several can run side by side. */
export async function startFleet({
  port = 4300,
  host = 'localhost',
  app = 'dist/demo/browser',
  ...switches
}: FleetOptions = {}): Promise<RunningFleet> {
  const journal = new Journal();
  const interference = new Interference();
  const tokens = new Tokens();
  const begin = () => {
    const world = new World({ ...quiet, ...switches }, tokens, journal, interference);
    return {
      world,
      backOffice: new BackOffice(world, journal, interference),
      dispatch: new DispatchServer(world, journal, interference),
      initiative: new Initiative(world),
      chatter: new Chatter(world),
    };
  };
  let present = begin();

  const fleet = {
    journal,
    interference,
    app: new StaticFiles(app),
    get world() {
      return present.world;
    },
    get backOffice() {
      return present.backOffice;
    },
    get dispatch() {
      return present.dispatch;
    },
    reset() {
      present.dispatch.end();
      present = begin();
      interference.clear();
      journal.clear();
    },
  };
  const server = createWebServer(Object.assign(fleet, { control: new ControlAddress(fleet) }));
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, host, resolve);
  });
  const clock = setInterval(() => {
    present.initiative.tick();
    present.chatter.tick();
  }, 250);

  const actual = (server.address() as AddressInfo).port;
  return {
    url: `http://localhost:${actual}`,
    port: actual,
    stop: async () => {
      clearInterval(clock);
      interference.clear();
      present.dispatch.end();
      const closed = new Promise((resolve) => server.close(resolve));
      server.closeAllConnections();
      await closed;
    },
  };
}
