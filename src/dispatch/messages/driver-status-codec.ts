/** The bit that each flag of the driver's status has in the number that every outgoing message carries. */
export const DriverStatusFlags = {
  isSigningOn: 1,
  isSignedOn: 2,
  isOnFlagDownJob: 4,
  isOnDespatchedJob: 8,
  isBookedOn: 16,
  isPOB: 32,
  isFollowOnJobRequired: 64,
  isArrived: 128,
  wantsBreak: 256,
  onBreak: 512,
  isOndrel: 1024,
  inBackground: 2048,
  wantsBookingOn: 4096,
  wantsPromotion: 8192,
  wantsQueueStatus: 16384,
} as const;

export type DriverStatusFlag = keyof typeof DriverStatusFlags;

const flags = Object.entries(DriverStatusFlags) as [DriverStatusFlag, number][];

export const DriverStatusCodec = {
  /** The bits of the flags that are true; whatever else the record holds doesn't count. */
  encode(status: { readonly [Flag in DriverStatusFlag]?: boolean }): number {
    return flags.reduce((bits, [flag, bit]) => (status[flag] === true ? bits | bit : bits), 0);
  },

  /** Every flag, true where its bit is set. */
  decode(bits: number): Record<DriverStatusFlag, boolean> {
    return Object.fromEntries(flags.map(([flag, bit]) => [flag, (bits & bit) !== 0])) as Record<
      DriverStatusFlag,
      boolean
    >;
  },
};
