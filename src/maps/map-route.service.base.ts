import { inject } from '@angular/core';
import { Observable } from 'rxjs';

import { ofMessageType } from '../dispatch/messages/of-message-type';
import { readEach } from '../dispatch/messages/read-each';
import { WsMsg } from '../dispatch/messages/ws-msg';
import { WebsocketService } from '../dispatch/socket/websocket.service';
import { MapPoint, RouteDetailLevel, RouteLeg, RoutingMethod } from './model/route-leg';

export interface RouteRequest {
  readonly jobId: number | undefined;
  readonly start: MapPoint;
  readonly end: MapPoint;
  readonly routingMethod?: RoutingMethod;
  readonly routeDetail?: RouteDetailLevel;
}

/** The dispatch server knows the roads; the app only draws them. */
export abstract class MapRouteServiceBase {
  private readonly websocket = inject(WebsocketService);

  /** Each answer of the server, which does not say what request it answers. */
  readonly routingMessage: Observable<RouteLeg> = this.websocket.message.pipe(
    ofMessageType(WsMsg.RoutingResponse),
    readEach(RouteLeg.init),
  );

  sendRouteRequest({
    jobId,
    start,
    end,
    routingMethod = RoutingMethod.QUICKEST,
    routeDetail = RouteDetailLevel.ROUTE_REAL_TIME,
  }: RouteRequest): Promise<void> {
    return this.websocket.send(
      Object.assign(new WsMsg.RoutingRequest(), {
        jobNo: jobId,
        qNo: routeDetail,
        how: routingMethod,
        navIsAllowed: true,
        // The one message whose degrees the server takes with what is left behind the millionths.
        pLat: start.latitude * 1_000_000,
        pLong: start.longitude * 1_000_000,
        dLat: end.latitude * 1_000_000,
        dLong: end.longitude * 1_000_000,
      }),
    );
  }
}
