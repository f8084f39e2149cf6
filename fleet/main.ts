import { parseArgs } from 'node:util';
import { driverSeeds } from './data/accounts.ts';
import { startFleet } from './fleet.ts';

const { values } = parseArgs({ options: { offers: { type: 'boolean', default: false } } });

const fleet = await startFleet({
  port: Number(process.env['PORT'] ?? 4300),
  offers: values.offers,
  moveUpSeconds: 30,
});

const [driver] = driverSeeds;
console.log(`Demo fleet at ${fleet.url}`);
console.log(`Log in with ${driver?.phone} and the password ${driver?.password}`);
console.log(`Watch and steer it at ${fleet.url}/control/`);

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => void fleet.stop());
}
