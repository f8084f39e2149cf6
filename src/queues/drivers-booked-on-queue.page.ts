/*
 * Lists the vehicles that injectQueueRows supplies, each with its name and waiting time, under a
 * heading that depends on whether there are rows. The paragraph with the attributes is drawn only
 * when getDriverAttributes returns some text, since the template's condition takes an empty one as
 * false.
 */
import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';

import { BookedOnDriver } from './model/booked-on-driver';
import { QueueHeaderComponent } from './queue-header.component';
import { injectQueueRows } from './queue-rows';

/** The vehicles that wait on a queue. */
@Component({
  selector: 'app-drivers-booked-on-queue',
  imports: [IonContent, QueueHeaderComponent, TranslatePipe],
  template: `
    <app-queue-header [queue]="list.queue" />
    <ion-content>
      <h2>
        {{
          (list.rows.length > 0 ? 'driversBookedOnQueue.header' : 'driversBookedOnQueue.noDrivers')
            | translate
        }}
      </h2>
      <ul>
        @for (vehicle of list.rows; track vehicle) {
          <li>
            <div>
              <strong>{{ vehicle.vehicleName }}</strong>
              <span>{{ vehicle.waitingOnQueueTime }}</span>
            </div>
            @if (getDriverAttributes(vehicle); as attributes) {
              <p>{{ attributes }}</p>
            }
          </li>
        }
      </ul>
    </ion-content>
  `,
  styleUrl: './queue-rows.css',
})
export class DriversBookedOnQueuePage {
  protected readonly list = injectQueueRows<BookedOnDriver>();

  /** A slash alone parts nothing from nothing. */
  protected getDriverAttributes({ vehicleAttributes = '' }: BookedOnDriver): string {
    // The default in the parameter covers undefined attributes, so trim has a text to work on.
    const attributes = vehicleAttributes.trim();
    // ' / ' trims to '/' and gives no text, while 'A / B' keeps its slash.
    return attributes === '/' ? '' : attributes;
  }
}
