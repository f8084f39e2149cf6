import { inject, Injectable } from '@angular/core';
import { distinctUntilChanged, EMPTY, filter, map, merge, Observable, skip, Subject, switchMap } from 'rxjs';

import { ErrorAlertController, ErrorCode } from '../app/alerts/error-alert.controller';
import { AppStateService } from '../app/state/app-state.service';
import { DriverStatusProviderService } from '../dispatch/link/driver-status-provider.service';
import { ofMessageType } from '../dispatch/messages/of-message-type';
import { WsMsg } from '../dispatch/messages/ws-msg';
import { WebsocketService } from '../dispatch/socket/websocket.service';
import { Analytics } from '../platform/analytics';
import { SinBinService } from '../sinbin/sin-bin.service';
import { firstValue } from '../ui/streams';
import { GpsReportService } from './gps-report.service';

/** Tells the dispatch server what the driver does and where: when it asks, and when something has changed. */
@Injectable({ providedIn: 'root' })
export class StatusRequestListenerService {
  private readonly appState = inject(AppStateService);
  private readonly status = inject(DriverStatusProviderService);
  private readonly websocket = inject(WebsocketService);
  private readonly gpsReports = inject(GpsReportService);
  private readonly sinBin = inject(SinBinService);
  private readonly alerts = inject(ErrorAlertController);
  private readonly analytics = inject(Analytics);

  private readonly statusRequests = new Subject<void>();
  /** The server waits for the answer to its offer first; what the driver did meanwhile follows then. */
  private isStatusPending = false;
  /** One report is enough once it is known what the driver is doing. */
  private isWaitingForStatus = false;

  /** The server asked for the driver's status, and the answer is on its way. */
  readonly onDriverStatusReqReceived: Observable<void> = this.statusRequests;

  onReady(): void {
    this.answerRequests();
    this.gpsReports.onReady();
    this.reportChanges();
    this.countOutages();
  }

  /** Reports the driver's status, at the latest when it is known; gives the failure to `onError`. */
  async handleDriverStatusRequest(onError?: (error: unknown) => void): Promise<void> {
    if (!this.appState.isDriverStatusInitialised.value) {
      if (this.isWaitingForStatus) {
        return;
      }
      this.isWaitingForStatus = true;
      await firstValue(this.appState.isDriverStatusInitialised.pipe(filter(Boolean)));
      this.isWaitingForStatus = false;
    }
    this.isStatusPending = this.appState.isOnJobOffer.value !== 0;
    if (!this.isStatusPending) {
      await this.sendStatus().catch((error: unknown) => onError?.(error));
    }
  }

  private answerRequests(): void {
    this.websocket.message.pipe(ofMessageType(WsMsg.DriverStatusReq)).subscribe(() => {
      void this.handleDriverStatusRequest();
      this.statusRequests.next();
    });
    this.websocket.message.pipe(ofMessageType(WsMsg.GpsUpdateReq)).subscribe(() => {
      // The link has logged the failure; the server asks again.
      this.gpsReports.sendGPSUpdate().catch(() => undefined);
    });
  }

  private reportChanges(): void {
    const { driverStatus, isSignedOn, isOnJobOffer } = this.appState;
    const toReport = driverStatus.pipe(
      skip(1),
      filter((status) => status.isSignedOn && status.notify === true),
    );
    const isOnStreetHire = driverStatus.pipe(
      map((status) => status.isOnFlagDownJob),
      distinctUntilChanged(),
    );
    // The server takes the driver for free again, and has to hear that the sin bin goes on.
    const endOfStreetHire = isSignedOn.pipe(
      switchMap((isOn) => (isOn ? isOnStreetHire.pipe(skip(1)) : EMPTY)),
      filter((isOn) => !isOn && this.sinBin.getCurrUserInSinBin() !== null),
    );
    merge(toReport, endOfStreetHire).subscribe(
      () =>
        void this.handleDriverStatusRequest(
          (error) => void this.alerts.showToast(ErrorCode.DRIVER_STATUS, error),
        ),
    );
    isOnJobOffer
      .pipe(filter((jobId) => jobId === 0 && this.isStatusPending))
      .subscribe(() => void this.handleDriverStatusRequest());
  }

  /** The link tries again each second, and reports each try. */
  private countOutages(): void {
    this.websocket.error
      .pipe(
        distinctUntilChanged((last, next) => !last === !next),
        filter((problem) => problem !== null),
      )
      .subscribe(({ type, code, reason }) =>
        this.analytics.trackEvent('SOCKET_CLOSED', {
          type,
          ...(code !== undefined && { code: String(code) }),
          ...(reason !== undefined && { reason }),
        }),
      );
  }

  private async sendStatus(): Promise<void> {
    const { currentJobStatus, taxiNo, currentQueueId, previousJobId } = this.status;
    await this.websocket.send(
      Object.assign(new WsMsg.DriverStatus(), {
        jobNo: currentJobStatus?.id,
        jobProgress: currentJobStatus?.progress,
        taxiNo,
        qNo: currentQueueId,
        prevJobNo: previousJobId,
        sinBinExpiry: this.sinBin.getCurrUserInSinBin()?.expirySecs,
      }),
    );
  }
}
