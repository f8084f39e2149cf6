import type { DriverConfig } from '../../dispatch/model/driver-config';
import { TARIFF_NAME_SEPARATOR } from './charge';

/** The name and the bands of a tariff text; nothing for a text that hasn't just the two. */
export function splitTariff(text: string | null | undefined): { name: string; bands: string } | undefined {
  const [name, bands, ...rest] = (text ?? '').split(TARIFF_NAME_SEPARATOR).map((part) => part.trim());
  return name && bands && rest.length === 0 ? { name, bands } : undefined;
}

/** Whether the driver may choose among the tariffs of a job that the app's own meter runs for. */
export function canSelectTariff({ hasSimpleTaximeter, fareMeterConfig }: DriverConfig): boolean {
  return (
    !hasSimpleTaximeter && fareMeterConfig.fareMeterEnabled && fareMeterConfig.fareMeterSelectTariffEnabled
  );
}
