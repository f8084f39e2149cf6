import { inject } from '@angular/core';

import { DeviceDetails } from '../app/device/device-details.service';
import { LockdownDetails } from '../app/state/stored-records';
import { WireValue } from '../dispatch/messages/msg';
import { ofMessageType } from '../dispatch/messages/of-message-type';
import { readEach } from '../dispatch/messages/read-each';
import { isOn, toNumberOr0, toText, toTexts } from '../dispatch/messages/settings';
import { WsMsg } from '../dispatch/messages/ws-msg';
import { DriverConfig } from '../dispatch/model/driver-config';
import { WebsocketService } from '../dispatch/socket/websocket.service';

export interface SignOnRequest {
  readonly jwt: string | null;
  /** Registration of the chosen vehicle. */
  readonly regNo: string | undefined;
  /** The device id. */
  readonly serialNo: string;
  readonly deviceDetails: DeviceDetails;
  readonly lockdownDetails: LockdownDetails | null;
  readonly bundleId: string;
}

export interface SignOnResponse {
  readonly isSignedOn: boolean;
  /** The server's explanation; it may come with a successful sign-on too, and is empty when there is none. */
  readonly message: string;
  /** This and the next two go back to the servers exactly as they came. */
  readonly taxiNo: SentId;
  /** The vehicle's id at the fleet's tracking server. */
  readonly trackingID: SentId;
  /** The badge number. */
  readonly driverName: SentId;
  readonly ondrelMsgAckVersion: number;
}

export type SentId = string | number | null;

/** Which messages the server acknowledges: from the second level on, street hires too. */
export enum MsgAckVersion {
  LEVEL_1,
}

export interface ForcedSignOff {
  /** Shown to the driver. */
  readonly reason: string;
  /** Abandon the active job and sign off at once, not when the job is done. */
  readonly cancelJob: boolean;
  /** The phone's mocked position is the cause, not the server. */
  readonly mockGpsDetected?: boolean;
}

/** The messages by which a driver signs on and off. */
export abstract class SignOnMessagesBase {
  protected readonly websocket = inject(WebsocketService);

  readonly signOnMessage = this.websocket.message.pipe(
    ofMessageType(WsMsg.SgnOnResp),
    readEach((answer): SignOnResponse => ({
      isSignedOn: isOn(answer.signOnRet),
      message: toTexts(answer.signOnTxt).join('. '),
      taxiNo: sentId(answer.taxiNo),
      trackingID: sentId(answer.zorvVehicle),
      driverName: sentId(answer.badgeNo),
      ondrelMsgAckVersion: toNumberOr0(answer.ondrelMsgAckVersion),
    })),
  );

  readonly configMessage = this.websocket.message.pipe(
    ofMessageType(WsMsg.Config),
    readEach(DriverConfig.init),
  );

  readonly forceSignOffMessage = this.websocket.message.pipe(
    ofMessageType(WsMsg.CmndSignOff),
    readEach((command): ForcedSignOff => ({
      reason: toText(command.reason) ?? '',
      cancelJob: isOn(command.forceJobCancel),
    })),
  );

  sendSignOn(request: SignOnRequest): Promise<void> {
    const { deviceDetails, lockdownDetails } = request;
    return this.websocket.send(
      Object.assign(new WsMsg.SgnOn(), {
        regNo: request.regNo,
        jwt: request.jwt,
        serialNo: request.serialNo,
        swVer: deviceDetails.appVer,
        pdaOs: deviceDetails.os,
        deviceType: deviceDetails.model,
        appIdentifier: request.bundleId,
        isLockedDown: !!lockdownDetails?.fleetID,
      }),
    );
  }

  sendSignOff(): Promise<void> {
    return this.websocket.send(new WsMsg.SgnOff());
  }

  /** Tells the server who is on a link that has opened again. `ReconnectionService` does so, and nobody else. */
  protected sendReconnect(serialNo: string, taxiNo: SentId): Promise<void> {
    return this.websocket.send(Object.assign(new WsMsg.Connection(), { serialNo, taxiNo }));
  }
}

function sentId(value: WireValue): SentId {
  return typeof value === 'string' || typeof value === 'number' ? value : null;
}
