import { inject } from '@angular/core';

import { microdegrees } from '../dispatch/messages/microdegrees';
import { WsMsg } from '../dispatch/messages/ws-msg';
import { WebsocketService } from '../dispatch/socket/websocket.service';
import { JobStop } from '../jobs/model/job-record';

export abstract class SetDestinationMessagesBase {
  private readonly websocket = inject(WebsocketService);

  /** Tells where the job goes now. A street hire may not have a number yet. */
  setNewDestination(
    { address, latitude, longitude, queue }: Pick<JobStop, 'address' | 'latitude' | 'longitude' | 'queue'>,
    jobNo?: number,
  ): Promise<void> {
    return this.websocket.send(
      Object.assign(new WsMsg.SetDestination(), {
        dLat: microdegrees(latitude),
        dLong: microdegrees(longitude),
        dAddr: address,
        jobNo,
        qNo: queue?.id,
      }),
    );
  }
}
