/*
 * Builds the list of actions a driver has on a queue and carries out the chosen one. Booking on,
 * bidding and the lists first work out a refusal code from the current state, then hand it to
 * request together with the work to do. There a shared busy flag lets one piece of work through at
 * a time, and refusals and failures become toasts. Lists also pass through open, which takes the
 * driver to a page with the rows once they have arrived.
 */
import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';

import { AlertPresenterService, Choice } from '../app/alerts/alert-presenter.service';
import { ErrorAlertController, ErrorCode } from '../app/alerts/error-alert.controller';
import { AppRoute } from '../app/routing/app-route';
import { AppStateService } from '../app/state/app-state.service';
import { ShortBreakTimerService } from '../breaks/short-break-timer.service';
import { LoggingService } from '../logging/logging.service';
import { OpenMapService } from '../navigation/open-map.service';
import { SinBinService } from '../sinbin/sin-bin.service';
import { BiddingType, biddingType } from './model/bidding-type';
import { hasCentre, QueueBase } from './model/queue-base';
import { isSameQueue } from './model/queue-id';
import { QueueListItem } from './model/queue-list-item';
import { QueueAvailability } from './model/queue-status';
import { QueueListService } from './queue-list.service';
import { QueueMessageService } from './queue-message.service';
import type { QueueRows } from './queue-rows';

/** What a driver can do with a queue. Each step is checked when it is taken: the list may be older than the tap. */
@Injectable({ providedIn: 'root' })
export class QueueActionService {
  private readonly logger = inject(LoggingService).getLogger('QueueActionService');
  private readonly appState = inject(AppStateService);
  private readonly queues = inject(QueueListService);
  private readonly messages = inject(QueueMessageService);
  private readonly sinBin = inject(SinBinService);
  private readonly shortBreakTimers = inject(ShortBreakTimerService);
  private readonly maps = inject(OpenMapService);
  private readonly alerts = inject(AlertPresenterService);
  private readonly errors = inject(ErrorAlertController);
  private readonly navigation = inject(NavController);
  private readonly router = inject(Router);

  /**
   * Set and released by request alone. A call made meanwhile is dropped, not put in a queue.
   */
  private isBusy = false;

  /** Offers what the driver may do with the queue, and does what is chosen. */
  async present(queue: QueueListItem): Promise<void> {
    const act = await this.alerts.choose({
      header: { text: queue.name },
      choices: this.choices(queue),
    });
    // Each choice carries its action as its value. Without a choice there is nothing to call.
    await act?.();
  }

  async openMap({ center }: QueueBase): Promise<void> {
    await this.maps.navigate(() => center);
  }

  /** Tells the fleet where the driver is heading, and offers the way there. */
  async setDestinationQ(queue: QueueBase): Promise<void> {
    // The busy flag is tested here as well as in request. Otherwise a second tap would have its
    // report dropped there and still go on to the question below.
    if (this.appState.currentQueue.value || this.isBusy) {
      return;
    }
    await this.request(undefined, ErrorCode.SET_DESTINATION, () =>
      this.messages.reportSetDown(queue.name, queue.id),
    );
    // The request settles after a failed report too, so the question does not depend on its
    // success. The confirmation stands last, so that nobody is asked when engaged or when the
    // queue has no centre.
    if (
      // A job may have come while the fleet was told.
      !this.appState.isEngaged &&
      hasCentre(queue) &&
      (await this.alerts.confirm({
        header: 'openMap.navigateNow.header',
        message: 'openMap.navigateNow.message',
        no: 'common.no',
        yes: 'common.yes',
      }))
    ) {
      await this.openMap(queue);
    }
  }

  /** The place itself comes with the server's next word on the driver's position. */
  bookOnQ(queue: QueueBase): Promise<void> {
    return this.request(this.whyNotBookOn(queue), ErrorCode.BOOK_ON, async () => {
      // Comes before the changes below, so a message that fails leaves the break, its timers and
      // the status as they were.
      await this.messages.bookOn(queue.id);
      this.shortBreakTimers.clearTimers();
      this.appState.setDriverStatus({
        wantsBookingOn: true,
        onBreak: false,
        wantsBreak: false,
        isFollowOnJobRequired: false,
        notifyOnChange: true,
      });
    });
  }

  /** Bids for whatever job comes next. */
  bidOnQ(queue: QueueBase): Promise<void> {
    // The wait is in milliseconds and is shown in whole seconds, rounded up: 800 gives 1, so a
    // toast never says 0. This check stands outside request and therefore answers even while
    // another request is running.
    const wait = this.messages.canBidOnQ();
    return wait > 0
      ? this.errors.showToast(ErrorCode.BIDDING_TOO_SOON, Math.ceil(wait / 1000))
      : this.request(this.whyNotBid(queue), ErrorCode.BIDDING_ON_Q, () => this.messages.bidOnQ(queue.id));
  }

  listJobs(queue: QueueBase): Promise<void> {
    // The message is sent from inside the callback, so nothing goes out when the driver is refused
    // or another request is running.
    return this.request(this.whyNotWork(), ErrorCode.LIST_JOBS, () =>
      this.open(AppRoute.UpcomingJobsOnQueue, queue, this.messages.getUpcomingJobsList(queue.id)),
    );
  }

  listDrivers(queue: QueueBase): Promise<void> {
    return this.request(this.whyNotWork(), ErrorCode.LIST_DRIVERS, () =>
      this.open(AppRoute.DriversBookedOnQueue, queue, this.messages.getBookedOnDriversList(queue.id)),
    );
  }

  listBiddableJobs(queue: QueueBase): Promise<void> {
    // Held to the rules for bidding, which are stricter than those for the other two lists.
    return this.request(this.whyNotBid(queue), ErrorCode.LIST_BIDDABLE_JOBS, () =>
      this.open(AppRoute.BiddableJobsOnQueue, queue, this.messages.getBiddableJobsList(queue.id)),
    );
  }

  /** Bids as the queue allows. */
  async resolveBiddableJobTap(queue: QueueListItem): Promise<void> {
    // Checked before the type of bidding, so that a driver in the sin bin gets an answer even on a
    // queue that takes no bids.
    const whyNot = this.whyNotWork();
    if (whyNot) {
      await this.errors.showToast(whyNot);
      return;
    }
    // With BiddingType.NONE no case matches and the tap does nothing.
    switch (this.currBiddingType(queue)) {
      case BiddingType.BID_LIST_REQ:
        return this.listBiddableJobs(queue);
      case BiddingType.BID_ON_Q:
        return this.bidOnQ(queue);
    }
  }

  currBiddingType(queue: QueueListItem): BiddingType {
    return biddingType(queue, this.appState.driverConfig.value?.queueConfig);
  }

  /** What the driver may do on the queue as the list has it now, whatever it was when somebody took it from there. */
  getUpToDateQueueAvailability({ id }: Pick<QueueBase, 'id'>): QueueAvailability {
    // Ids are compared by isSameQueue, not by identity. A queue that has left the list, or a list
    // not there yet, gives UNKNOWN, which the checks for booking on and bidding both refuse.
    const queue = this.queues.queueList.value?.find((item) => isSameQueue(item.id, id));
    return queue?.availability ?? QueueAvailability.UNKNOWN;
  }

  private choices(queue: QueueListItem): Choice<() => Promise<void>>[] {
    const config = this.appState.driverConfig.value?.queueConfig;
    // In the sin bin the rights count as missing, which removes both lists and both ways to bid in
    // one step. Booking on depends on availability alone and is refused later, in whyNotBookOn.
    const allowed = this.whyNotWork() ? undefined : config;
    const bidding = allowed ? this.currBiddingType(queue) : BiddingType.NONE;
    // Gives an array of one entry or none, so that spreading it below leaves out what is not
    // offered. An undefined right counts as not offered.
    const choice = (
      isOffered: boolean | undefined,
      name: string,
      icon: string,
      value: () => Promise<void>,
    ) => (isOffered ? [{ text: `home.queueList.queueActionSheet.${name}`, icon, value }] : []);
    return [
      ...choice(hasCentre(queue), 'navToQueue', 'navigate', () => this.openMap(queue)),
      ...choice(!this.appState.currentQueue.value, 'setAsDestinationQ', 'car', () =>
        this.setDestinationQ(queue),
      ),
      ...choice(queue.availability === QueueAvailability.CAN_BOOK_ON, 'bookOn', 'queue', () =>
        this.bookOnQ(queue),
      ),
      ...choice(allowed?.canViewAvailableJobs, 'listJobs', 'work', () => this.listJobs(queue)),
      ...choice(allowed?.canViewVehicles, 'listDrivers', 'users', () => this.listDrivers(queue)),
      ...choice(bidding === BiddingType.BID_LIST_REQ, 'bidList', 'bookmarks', () =>
        this.listBiddableJobs(queue),
      ),
      ...choice(bidding === BiddingType.BID_ON_Q, 'bid', 'bookmarks', () => this.bidOnQ(queue)),
    ];
  }

  private whyNotWork(): ErrorCode | undefined {
    return this.sinBin.getCurrUserInSinBin() ? ErrorCode.IN_SIN_BIN : undefined;
  }

  /**
   * Only CAN_BOOK_ON lets the driver through, and then only outside the sin bin. UNKNOWN ends in
   * the default and is refused.
   */
  private whyNotBookOn(queue: QueueBase): ErrorCode | undefined {
    switch (this.getUpToDateQueueAvailability(queue)) {
      case QueueAvailability.BOOKED_ON:
        return ErrorCode.BOOK_ON_ALREADY_ON_Q;
      case QueueAvailability.CAN_BOOK_ON:
        return this.whyNotWork();
      default:
        return ErrorCode.BOOK_ON_INVALID;
    }
  }

  private whyNotBid(queue: QueueBase): ErrorCode | undefined {
    // Without a config this is undefined, and the demand to be on a queue does not apply.
    const mustBeBookedOn = this.appState.driverConfig.value?.queueConfig.mustBeBookedOnToBid;
    const whyNot = this.whyNotWork();
    if (whyNot || (mustBeBookedOn && !this.appState.currentQueue.value)) {
      // The sin bin takes precedence. The other code is used only when there was no reason yet.
      return whyNot ?? ErrorCode.MUST_BOOK_ON_TO_BID;
    }
    switch (this.getUpToDateQueueAvailability(queue)) {
      case QueueAvailability.BOOKED_ON:
        return ErrorCode.BOOK_ON_ALREADY_ON_Q;
      // A queue that can be booked on can be bid on too, so both values give no reason against it.
      case QueueAvailability.CAN_BOOK_ON:
      case QueueAvailability.CAN_BID:
        return undefined;
      default:
        return ErrorCode.BIDDING_INVALID;
    }
  }

  /** One at a time. The driver hears why it cannot be made or, while still looking for work, that it has failed. */
  private async request(
    whyNot: ErrorCode | undefined,
    failure: ErrorCode,
    work: () => Promise<void>,
  ): Promise<void> {
    if (this.isBusy) {
      return;
    }
    // Set before the first await, so a second tap sees it even when it follows at once.
    this.isBusy = true;
    try {
      if (whyNot) {
        await this.errors.showToast(whyNot);
      } else {
        // A rejection inside the work comes out of this await and is handled in the catch below.
        await this.alerts.whileLoading(undefined, work);
      }
    } catch (error) {
      this.logger.warn('request', failure, error);
      // After signing off or taking a job the failure is only logged.
      if (this.appState.isSignedOn.value && !this.appState.isEngaged) {
        await this.errors.showToast(failure);
      }
    } finally {
      // Runs after refusals, successes and failures alike, and only once the toast call has
      // settled. Without it a single failure would block each later request.
      this.isBusy = false;
    }
  }

  private async open(
    page: AppRoute,
    { id, name }: QueueBase,
    list: Promise<readonly unknown[]>,
  ): Promise<void> {
    // The list has already been asked for, but this runs before any waiting, so it is the page
    // from which the driver asked.
    const here = this.router.url;
    const rows = await list;
    // The list may have taken a minute, and the driver a job.
    if (this.router.url === here) {
      const info: QueueRows<unknown> = { queue: { id, name }, rows };
      await this.navigation.navigateForward(page, { info });
    }
  }
}
