/*
 * Renders a fixed set of Ionic widgets, each preset to a state: a progress bar at 0.6, one ticked
 * and one unticked checkbox, a range at 2 of 4, a select with its first option chosen. The texts
 * that depend on the language come in through one input, which the template reads into `t` and
 * uses from there on. No value travels back out, and the class keeps nothing of what is tapped or
 * typed. The modal opens without any code: its `trigger` names the id of the floating button, so
 * the two must change together. It opens at 0.6 of the height and closes when dragged down to 0.
 */
import { Component, input } from '@angular/core';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonChip } from '@ionic/angular/ion-chip';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFab } from '@ionic/angular/ion-fab';
import { IonFabButton } from '@ionic/angular/ion-fab-button';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonModal } from '@ionic/angular/ion-modal';
import { IonProgressBar } from '@ionic/angular/ion-progress-bar';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { IonRange } from '@ionic/angular/ion-range';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonSkeletonText } from '@ionic/angular/ion-skeleton-text';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';

import { SvgIconComponent } from '../../ui/svg-icon.component';
import { sampleTexts } from './sample-texts';

/** Ionic's own components as the theme draws them. */
@Component({
  selector: 'app-ionic-showcase',
  imports: [
    IonCheckbox,
    IonChip,
    IonContent,
    IonFab,
    IonFabButton,
    IonHeader,
    IonItem,
    IonLabel,
    IonList,
    IonModal,
    IonProgressBar,
    IonRadio,
    IonRadioGroup,
    IonRange,
    IonSearchbar,
    IonSelect,
    IonSelectOption,
    IonSkeletonText,
    IonTextarea,
    IonTitle,
    IonToolbar,
    SvgIconComponent,
  ],
  template: `
    @let t = texts();
    <ion-header>
      <ion-toolbar color="secondary-header">
        <ion-title>{{ t.title }}</ion-title>
        <ion-progress-bar [value]="0.6" />
      </ion-toolbar>
    </ion-header>
    <ion-content>
      <ion-searchbar [placeholder]="t.pickup" />
      <ion-list [inset]="true">
        <ion-radio-group value="1">
          <ion-item
            ><ion-radio value="1">{{ t.now }}</ion-radio></ion-item
          >
          <ion-item
            ><ion-radio value="2">{{ t.later }}</ion-radio></ion-item
          >
        </ion-radio-group>
        <ion-item
          ><ion-checkbox [checked]="true">{{ t.remember }}</ion-checkbox></ion-item
        >
        <ion-item
          ><ion-checkbox>{{ t.remember }}</ion-checkbox></ion-item
        >
        <ion-item
          ><ion-range [value]="2" [max]="4" [ticks]="true" [snaps]="true" [label]="t.setting"
        /></ion-item>
        <ion-item>
          <ion-select labelPlacement="floating" [label]="t.authority" value="1">
            <ion-select-option value="1">Harbour City Council</ion-select-option>
            <ion-select-option value="2">Northern Counties Licensing Authority</ion-select-option>
          </ion-select>
        </ion-item>
        <ion-item
          ><ion-textarea labelPlacement="floating" [label]="t.otherWay" [value]="t.message"
        /></ion-item>
        <ion-item
          ><ion-label><ion-skeleton-text [animated]="true" /></ion-label
        ></ion-item>
      </ion-list>
      <div class="ion-padding">
        <ion-chip><svg-icon name="cash" /> {{ t.now }}</ion-chip>
        <ion-chip color="primary">{{ t.later }}</ion-chip>
      </div>
      <ion-fab slot="fixed" horizontal="end" vertical="bottom">
        <ion-fab-button id="open" aria-label="Add"><svg-icon name="add" size="large" /></ion-fab-button>
      </ion-fab>
      <ion-modal trigger="open" [breakpoints]="[0, 0.6]" [initialBreakpoint]="0.6">
        <ng-template>
          <ion-header>
            <ion-toolbar
              ><ion-title>{{ t.document }}</ion-title></ion-toolbar
            >
          </ion-header>
          <ion-content class="ion-padding">{{ t.message }}</ion-content>
        </ng-template>
      </ion-modal>
    </ion-content>
  `,
})
export class IonicShowcaseComponent {
  /**
   * Required, so whoever uses the component must bind it, and reading it before the first binding,
   * in a constructor for instance, throws; here just the template reads it. The type is the shape
   * of the English entry, and the entry of another language has to fit that shape to be passed in.
   * A new binding makes the template evaluate `t` again, also for the modal, whose content belongs
   * to the same template. The keys `title`, `pickup`, `now`, `later`, `remember`, `setting`,
   * `authority`, `otherWay`, `message` and `document` are in use there and can't be dropped from
   * the sample texts.
   */
  readonly texts = input.required<(typeof sampleTexts)['en']>();
}
