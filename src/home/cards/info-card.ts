import { EarningsTarget, targetTimeLeft } from '../../earningstarget/model/earnings-target';

export enum InfoCardType {
  SKELETON_CARD,
  EARNINGS_CARD,
  RATING_CARD,
  NO_FLEET,
  SELF_ALLOCATION,
}

export enum EarningsTargetStatus {
  TARGET_SET = 'targetSet',
  IN_PROGRESS = 'inProgress',
  TARGET_MET = 'targetMet',
  TARGET_MISSED = 'targetMissed',
}

export interface EarningsCard {
  readonly type: InfoCardType.EARNINGS_CARD;
  /** As the fleet writes it; it may be none that the app knows. */
  readonly currencySymbol: string;
  /** In pounds or euros. */
  readonly earnings: number;
  /** The share of the target that is earned; only with a target, as its status. */
  readonly currentProgress?: number;
  readonly targetStatus?: EarningsTargetStatus;
}

export interface RatingCard {
  readonly type: InfoCardType.RATING_CARD;
  readonly rating: number;
  readonly hasRatings: boolean;
}

export interface SelfAllocationCard {
  readonly type: InfoCardType.SELF_ALLOCATION;
  readonly availableJobsCount: number;
}

export type InfoCard =
  | EarningsCard
  | RatingCard
  | SelfAllocationCard
  | { readonly type: InfoCardType.SKELETON_CARD }
  | { readonly type: InfoCardType.NO_FLEET };

/** The progress towards the target, or what yesterday brought where there is none. */
export function earningsCard(
  currencySymbol: string,
  yesterday: number,
  target: EarningsTarget | null,
): EarningsCard {
  const type = InfoCardType.EARNINGS_CARD;
  if (!target) {
    return { type, currencySymbol, earnings: yesterday };
  }
  const currentProgress = target.earnings / target.targetAmount;
  return {
    type,
    currencySymbol,
    earnings: target.earnings / 100,
    currentProgress,
    targetStatus: statusOf(currentProgress, targetTimeLeft(target) <= 0),
  };
}

function statusOf(progress: number, isOver: boolean): EarningsTargetStatus {
  if (progress >= 1) {
    return EarningsTargetStatus.TARGET_MET;
  }
  if (isOver) {
    return EarningsTargetStatus.TARGET_MISSED;
  }
  return progress > 0 ? EarningsTargetStatus.IN_PROGRESS : EarningsTargetStatus.TARGET_SET;
}
