/*
 * Sends a driver's requests about one queue and turns the list replies into rows. The list getters
 * share one helper, which sends the request and takes the first reply of the matching type, and
 * they remember what came. Upcoming jobs and drivers are kept for one queue at a time until new
 * counts arrive, biddable jobs for each queue until they are too old. Ages and the wait between
 * bids are measured by the steady clock, so setting the device's time does not disturb them.
 */
import { inject, Injectable } from '@angular/core';
import { filter, map, merge, takeUntil, timeout } from 'rxjs';

import { SteadyClock } from '../app/device/steady-clock';
import { AppStateService } from '../app/state/app-state.service';
import { BaseField, MessageClass } from '../dispatch/messages/msg';
import { ofMessageType } from '../dispatch/messages/of-message-type';
import { WsMsg } from '../dispatch/messages/ws-msg';
import { answerTo } from '../dispatch/socket/answer-to';
import { LinkState, WebsocketService } from '../dispatch/socket/websocket.service';
import { firstValue } from '../ui/streams';
import { BiddableJob } from './model/biddable-job';
import { BookedOnDriver } from './model/booked-on-driver';
import { isSameQueue, QueueId, queueNumber } from './model/queue-id';
import { UpcomingJob } from './model/upcoming-job';

const listTimeout = 60_000;
const biddableJobsLifetime = 20_000;
/**
 * Holds across queues, as only one time of bidding is kept: a bid on queue 5 also delays one on
 * queue 6.
 */
const bidSpacing = 20_000;

/** What a driver asks of one queue. Each request fails when the link is down, and when no list comes. */
@Injectable({ providedIn: 'root' })
export class QueueMessageService {
  private readonly socket = inject(WebsocketService);
  private readonly clock = inject(SteadyClock);
  private readonly appState = inject(AppStateService);

  /** With the link or the shift, the answer that somebody waits for has gone. */
  private readonly answersLost = merge(
    this.socket.readyState.pipe(filter((state) => state !== LinkState.OPEN)),
    this.appState.isSignedOn.pipe(filter((isSignedOn) => !isSignedOn)),
  );

  // The last answers: a driver who looks again at once sees them without a wait.
  private upcomingJobs?: { readonly queue: QueueId; readonly rows: readonly UpcomingJob[] };
  private bookedOnDrivers?: { readonly queue: QueueId; readonly rows: readonly BookedOnDriver[] };
  /**
   * Keyed by queue number, so that '5' and 5 share an entry. New counts leave the entries alone;
   * age decides whether one is still used.
   */
  private readonly biddableJobs = new Map<
    number,
    { readonly at: number; readonly rows: readonly BiddableJob[] }
  >();
  /** By the steady clock. */
  private lastTimeBidOnQueue = -Infinity;

  /**
   * New counts mean that jobs or drivers may have changed, so the next look at either list asks
   * the server again.
   */
  constructor() {
    this.socket.message.pipe(ofMessageType(WsMsg.QList)).subscribe(() => {
      this.upcomingJobs = undefined;
      this.bookedOnDrivers = undefined;
    });
  }

  bookOn(queue: QueueId): Promise<void> {
    return this.socket.send(Object.assign(new WsMsg.QBkOn(), { qNo: queueNumber(queue) }));
  }

  /** Tells where the driver is going to be free. */
  reportSetDown(address: string, queue: QueueId): Promise<void> {
    return this.socket.send(
      Object.assign(new WsMsg.SetDestination(), { dAddr: address, qNo: queueNumber(queue) }),
    );
  }

  /** Bids for whatever job comes next on the queue. */
  async bidOnQ(queue: QueueId): Promise<void> {
    await this.socket.send(Object.assign(new WsMsg.AucBid(), { qNo: queueNumber(queue) }));
    // Noted after the send has succeeded: a bid that was rejected costs the driver no wait.
    this.lastTimeBidOnQueue = this.clock.now();
  }

  /** Milliseconds until the driver may bid on a queue again. */
  canBidOnQ(): number {
    // A bid at 100,000 asked about at 105,000 gives 100,000 + 20,000 - 105,000 = 15,000. Before
    // the first bid, -Infinity makes the result 0. This only tells the wait; bidOnQ sends without
    // checking it.
    return Math.max(this.lastTimeBidOnQueue + bidSpacing - this.clock.now(), 0);
  }

  /**
   * The same message as a bid on the queue, with the job number added. It does not start the wait
   * between bids.
   */
  bidOnJob(queue: QueueId, { jobID }: BiddableJob): Promise<void> {
    return this.socket.send(Object.assign(new WsMsg.AucBid(), { qNo: queueNumber(queue), jobNo: jobID }));
  }

  async getUpcomingJobsList(queue: QueueId): Promise<readonly UpcomingJob[]> {
    if (!isSameQueue(this.upcomingJobs?.queue, queue)) {
      const rows = await this.ask(queue, WsMsg.UpjobsListReq, WsMsg.UpjobsList, UpcomingJob.init);
      // Reached only when the answer has come. After a failure the rows of the queue before stay
      // in place, still under their own queue.
      this.upcomingJobs = { queue, rows };
    }
    return this.upcomingJobs?.rows ?? [];
  }

  /**
   * Remembered like the upcoming jobs but in a field of its own, so the two lists may belong to
   * different queues.
   */
  async getBookedOnDriversList(queue: QueueId): Promise<readonly BookedOnDriver[]> {
    if (!isSameQueue(this.bookedOnDrivers?.queue, queue)) {
      const rows = await this.ask(queue, WsMsg.BookdrvrsListReq, WsMsg.BookdrvrsList, BookedOnDriver.init);
      this.bookedOnDrivers = { queue, rows };
    }
    return this.bookedOnDrivers?.rows ?? [];
  }

  async getBiddableJobsList(queue: QueueId): Promise<readonly BiddableJob[]> {
    const last = this.biddableJobs.get(queueNumber(queue));
    if (last && this.clock.now() - last.at <= biddableJobsLifetime) {
      return last.rows;
    }
    const rows = await this.ask(queue, WsMsg.BidJobListReq, WsMsg.BidJobList, BiddableJob.init);
    // The clock is read again after the reply, so the 20 s run from the answer and not from the
    // request.
    this.biddableJobs.set(queueNumber(queue), { at: this.clock.now(), rows });
    return rows;
  }

  private ask<Reply extends MessageClass<never>, Row>(
    queue: QueueId,
    Request: MessageClass<'qNo' | BaseField>,
    reply: Reply,
    read: (reply: InstanceType<Reply>) => readonly Row[],
  ): Promise<readonly Row[]> {
    const answer = answerTo(
      () => this.socket.send(Object.assign(new Request(), { qNo: queueNumber(queue) })),
      this.socket.message.pipe(ofMessageType(reply), map(read)),
    );
    // The timeout rejects when no reply comes within 60 s. Standing last, takeUntil ends the whole
    // chain, timer included, as soon as the link leaves OPEN or the driver signs off.
    return firstValue(answer.pipe(timeout(listTimeout), takeUntil(this.answersLost)));
  }
}
