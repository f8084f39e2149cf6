import type { Type } from '@angular/core';

import type { TopDialog, TopDialogResult, TopLayerService } from '../top-layer.service';

interface OpenDialog extends TopDialog {
  readonly component: Type<unknown>;
  readonly inputs: Record<string, unknown>;
}

/** Takes dialogs without showing them; the test plays the driver who closes them. */
export class FakeTopLayer implements Pick<TopLayerService, 'present'> {
  readonly open: OpenDialog[] = [];

  present(component: Type<unknown>, inputs: Record<string, unknown>): TopDialog {
    let close: (result: TopDialogResult) => void = () => undefined;
    const closed = new Promise<TopDialogResult>((resolve) => (close = resolve));
    const dialog: OpenDialog = {
      component,
      inputs,
      dismiss: (data, role) => {
        this.open.splice(this.open.indexOf(dialog), 1);
        close({ data, role });
        return closed;
      },
      onDidDismiss: () => closed,
    };
    this.open.push(dialog);
    return dialog;
  }
}
