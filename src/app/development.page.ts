import { Component } from '@angular/core';
import { IonContent, IonHeader, IonTitle, IonToolbar } from '@ionic/angular';

@Component({
  selector: 'app-development-page',
  imports: [IonContent, IonHeader, IonTitle, IonToolbar],
  template: `
    <ion-header
      ><ion-toolbar><ion-title>Drivers App</ion-title></ion-toolbar></ion-header
    >
    <ion-content class="ion-padding">Hello</ion-content>
  `,
})
export class DevelopmentPage {}
