/*
 * Derives from a queue and the fleet's configuration what its row shows: a mark for what the
 * driver may do, and whether a bid is on offer. Taps go out as events without a payload, as the
 * parent already knows which queue it passed in.
 */
import { Component, computed, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { SvgIconComponent } from '../ui/svg-icon.component';
import { biddingType, BiddingType } from './model/bidding-type';
import { QueueConfig } from './model/queue-config';
import { QueueListItem } from './model/queue-list-item';
import { QueueAvailability } from './model/queue-status';
import { QueueItemStatComponent } from './queue-item-stat.component';

/** One queue of the list: what the driver may do there, its name, and its counts in columns. */
@Component({
  selector: 'app-queue-row',
  imports: [QueueItemStatComponent, SvgIconComponent, TranslatePipe],
  templateUrl: './queue-row.component.html',
  styleUrl: './queue-row.component.css',
})
export class QueueRowComponent {
  readonly queue = input.required<QueueListItem>();
  readonly config = input<QueueConfig>();
  /** Marks jobs to bid for that have just come in. */
  readonly showsNews = input(false);

  readonly opened = output();
  readonly bidTapped = output();

  /**
   * Undefined for an availability without an entry in the table below, so the template has to cope
   * with no mark.
   */
  protected readonly mark = computed(() => marks[this.queue().availability]);
  /**
   * Decided by the bidding type and not by the mark, so the two can differ.
   */
  protected readonly canBid = computed(() => biddingType(this.queue(), this.config()) !== BiddingType.NONE);
}

const marks: Partial<Record<QueueAvailability, { readonly style: string; readonly label: string }>> = {
  [QueueAvailability.CAN_BOOK_ON]: { style: 'book-on', label: 'home.queueList.queueActionSheet.bookOn' },
  [QueueAvailability.CAN_BID]: { style: 'bid', label: 'home.queueList.queueActionSheet.bid' },
};
