import { Component } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { provideRouter } from '@angular/router';
import {
  IonApp,
  IonContent,
  IonHeader,
  IonRouterOutlet,
  IonTitle,
  IonToolbar,
  provideIonicAngular,
} from '@ionic/angular';

/** The least that the app's stack can show: what the app's own launch is compared with. */
@Component({
  selector: 'app-root',
  imports: [IonApp, IonRouterOutlet],
  template: '<ion-app><ion-router-outlet /></ion-app>',
})
class EmptyAppComponent {}

@Component({
  selector: 'app-empty-page',
  imports: [IonContent, IonHeader, IonTitle, IonToolbar],
  template: `
    <ion-header>
      <ion-toolbar><ion-title>Empty</ion-title></ion-toolbar>
    </ion-header>
    <ion-content>Nothing here</ion-content>
  `,
})
class EmptyPage {}

// Loaded only when the bench asks for it, so that it does not weigh on the launch.
Object.assign(globalThis, {
  frameTimes: async (frame: string) => (await import('./frame-times')).frameTimes(frame),
  meterCatchUp: async () => (await import('./meter-catch-up')).meterCatchUp(),
});

void bootstrapApplication(EmptyAppComponent, {
  providers: [provideIonicAngular(), provideRouter([{ path: '', component: EmptyPage }])],
});
