import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';

import { CommonHeaderComponent } from '../app/header/common-header.component';
import { BookedOnDriver } from './model/booked-on-driver';
import { injectQueueRows } from './queue-rows';

/** The vehicles that wait on a queue. */
@Component({
  selector: 'app-drivers-booked-on-queue',
  imports: [CommonHeaderComponent, IonContent, TranslatePipe],
  template: `
    <app-header
      color="secondary-header"
      defaultBackRoute="/home"
      [title]="queue.name"
      [shouldTranslateTitle]="false"
    />
    <ion-content>
      <h2>
        {{
          (vehicles.length > 0 ? 'driversBookedOnQueue.header' : 'driversBookedOnQueue.noDrivers') | translate
        }}
      </h2>
      <ul>
        @for (vehicle of vehicles; track vehicle) {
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
  private readonly list = injectQueueRows<BookedOnDriver>();

  protected readonly queue = this.list.queue;
  protected readonly vehicles = this.list.rows;

  /** A slash alone parts nothing from nothing. */
  protected getDriverAttributes({ vehicleAttributes = '' }: BookedOnDriver): string {
    const attributes = vehicleAttributes.trim();
    return attributes === '/' ? '' : attributes;
  }
}
