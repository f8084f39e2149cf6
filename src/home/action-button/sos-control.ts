import { Injectable } from '@angular/core';

import { SosService } from '../../sos/sos.service';

/** Calls the control centre: for help, or for a talk. */
@Injectable({ providedIn: 'root', useExisting: SosService })
export abstract class SosControl {
  abstract onSosButtonTapped(): unknown;
}
