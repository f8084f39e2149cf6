import { TARIFF_NAME_SEPARATOR } from './charge';

/** The name and the bands of a tariff text; nothing for a text that hasn't just the two. */
export function splitTariff(text: string | null | undefined): { name: string; bands: string } | undefined {
  const [name, bands, ...rest] = (text ?? '').split(TARIFF_NAME_SEPARATOR).map((part) => part.trim());
  return name && bands && rest.length === 0 ? { name, bands } : undefined;
}
