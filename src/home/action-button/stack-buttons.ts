/*
 * Decides which entries the menu shows, and in which order, from the fleet's config and the
 * driver's present state. It is a pure function without services, so the component can call it
 * inside a computed signal. The conditions pick the ids, and a table then adds icon and label to
 * each.
 */
import type { DriverConfig } from '../../dispatch/model/driver-config';
import { ActionButtonId } from './action-button-id';

export interface StackButton {
  readonly id: ActionButtonId;
  readonly icon: string;
  readonly label: string;
}

export interface StackConditions {
  /** Null until the fleet has sent it. */
  readonly config: Pick<
    DriverConfig,
    'cannotBookOff' | 'canFlagDown' | 'canSetGoingHomeTime' | 'showBookReturn' | 'sosButtonConfig'
  > | null;
  readonly isInSinBin: boolean;
  readonly wantsBookingOn: boolean;
  readonly hasAHomeTime: boolean;
}

/**
 * SIGN_ON is left out of the key type because the list below never holds it. Any other new id
 * needs a row here to compile.
 */
const buttons: Readonly<Record<Exclude<ActionButtonId, ActionButtonId.SIGN_ON>, Omit<StackButton, 'id'>>> = {
  [ActionButtonId.SIGN_OFF]: { icon: 'power', label: 'components.actionButton.endShift' },
  [ActionButtonId.BREAK]: { icon: 'pause', label: 'components.actionButton.break' },
  [ActionButtonId.BOOK_ON]: { icon: 'play', label: 'components.actionButton.returnFromBreak' },
  [ActionButtonId.FLAG_DOWN]: { icon: 'pin', label: 'components.actionButton.flagDown' },
  [ActionButtonId.HOME_TIME]: { icon: 'clock', label: 'components.actionButton.homeTime.header' },
  [ActionButtonId.CLEAR_HOME_TIME]: { icon: 'clock', label: 'components.actionButton.homeTime.clearHeader' },
  [ActionButtonId.BOOK_RETURN]: { icon: 'return-trip', label: 'bookReturn.title' },
  [ActionButtonId.SOS]: { icon: 'sos', label: 'components.actionButton.sos' },
  [ActionButtonId.REQUEST_TO_TALK]: { icon: 'speaker', label: 'components.actionButton.requestToTalk' },
};

/** What a signed-on driver can do now, the first next to the thumb. */
export function stackButtons({
  config,
  isInSinBin,
  wantsBookingOn,
  hasAHomeTime,
}: StackConditions): readonly StackButton[] {
  // The position in this list is the order on screen, and an unmet condition leaves a falsy value
  // in its place. Without a config only SIGN_OFF remains. A config that allows flagging down and
  // booking off, with the other switches off, gives a driver who wants booking on SIGN_OFF, BREAK,
  // FLAG_DOWN and REQUEST_TO_TALK.
  const ids = [
    ActionButtonId.SIGN_OFF,
    config &&
      !config.cannotBookOff &&
      !isInSinBin &&
      (wantsBookingOn ? ActionButtonId.BREAK : ActionButtonId.BOOK_ON),
    config?.canFlagDown && ActionButtonId.FLAG_DOWN,
    config?.canSetGoingHomeTime && (hasAHomeTime ? ActionButtonId.CLEAR_HOME_TIME : ActionButtonId.HOME_TIME),
    config?.showBookReturn && ActionButtonId.BOOK_RETURN,
    config &&
      (config.sosButtonConfig.showEmergencyButton ? ActionButtonId.SOS : ActionButtonId.REQUEST_TO_TALK),
  ];
  // Drops the unmet conditions; it relies on every id having a truthy value, as one equal to 0
  // would vanish too.
  return ids.filter((id) => !!id).map((id) => ({ id, ...buttons[id] }));
}
