/** What the fleet asks of a new driver: true when given, false when still to give, null when not asked for. */
export type OnboardingFlags<Item extends string> = Readonly<Partial<Record<Item, boolean | null>>>;
