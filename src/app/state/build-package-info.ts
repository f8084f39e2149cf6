import { version } from '../../../package.json';

/** The build's package record. */
export const BuildPackageInfo = { version } as const;
