/**
 * Serves the app, rebuilt with every change, with the demo fleet behind it. Options go to `ng serve`: with
 * `npm start -- --host 0.0.0.0 --ssl` a phone on the same network can open the app too, once it trusts the
 * certificate. Without encryption a browser tells its position, and makes random ids, on this machine alone.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { connect, createServer } from 'node:net';
import { networkInterfaces } from 'node:os';
import { setTimeout as wait } from 'node:timers/promises';
import { parseArgs } from 'node:util';

import { recoveryCode, smsCode } from '../fleet/backoffice/driver-management.ts';
import { driverSeeds, fleetSeeds } from '../fleet/data/accounts.ts';
import { startFleet } from '../fleet/fleet.ts';

/** The port itself, so that addresses stay the same from day to day; any other one when it is taken. */
async function freePort(wanted: number): Promise<number> {
  const server = createServer();
  const isFree = await new Promise<boolean>((resolve) => {
    server.once('error', () => resolve(false)).listen(wanted, () => resolve(true));
  });
  server.close();
  return isFree ? wanted : 0;
}

async function answers(port: number): Promise<boolean> {
  const socket = connect(port, 'localhost');
  try {
    await once(socket, 'connect');
    return true;
  } catch {
    return false;
  } finally {
    socket.destroy();
  }
}

/** Where other machines find this one, if the options open the app to them. */
function addressesForPhones(host: string): string[] {
  if (['localhost', '127.0.0.1', '::1'].includes(host)) {
    return [];
  }
  const own = Object.values(networkInterfaces())
    .flatMap((addresses) => addresses ?? [])
    .filter(({ family, internal }) => family === 'IPv4' && !internal)
    .map(({ address }) => address);
  return ['0.0.0.0', '::', 'true'].includes(host) ? own : [host];
}

const fleet = await startFleet({ port: await freePort(4300), offers: true, talk: true, moveUpSeconds: 30 });
const { values } = parseArgs({
  options: { host: { type: 'string', default: 'localhost' }, port: { type: 'string' } },
  strict: false,
});
const port = Number(values.port) || (await freePort(4200)) || fleet.port + 1;
const scheme = process.argv.includes('--ssl') ? 'https' : 'http';

const options = ['--proxy-config', 'tools/dev-proxy.js', ...process.argv.slice(2)];
if (!values.port) {
  options.push('--port', String(port));
}
const server = spawn('ng', ['serve', ...options], {
  stdio: 'inherit',
  env: { ...process.env, FLEET_URL: fleet.url },
});
server.once('exit', (code) => process.exit(code ?? 0));
for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.on(signal, () => server.kill(signal));
}

while (!(await answers(port))) {
  await wait(200);
}
const [driver] = driverSeeds;
const [cityCars] = fleetSeeds;
console.log(`
  Open the app       ${scheme}://localhost:${port}${addressesForPhones(String(values.host))
    .map((address) => `\n  On a phone         ${scheme}://${address}:${port}`)
    .join('')}
  Log in as          ${driver.phone} with the password ${driver.password}
  Or sign up         the SMS says ${smsCode}, and ${recoveryCode} for a forgotten password;
                     ${cityCars.inviteCode} invites you to ${cityCars.fleetName}
  As one fleet's app ${scheme}://citycars.localhost:${port}, for the drivers of ${cityCars.fleetName} alone
  Steer the fleet    ${fleet.url}/control/
`);
