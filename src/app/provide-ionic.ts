import { EnvironmentProviders, makeEnvironmentProviders, provideAppInitializer } from '@angular/core';
import { AngularDelegate, ConfigToken } from '@ionic/angular/common';
import { initialize } from '@ionic/core/components';

/** What Ionic's own provider does, without the dialogs: the first screen opens none, and they are its heaviest part. */
export function provideIonic(): EnvironmentProviders {
  return makeEnvironmentProviders([
    // Dialogs get what they are opened with as inputs.
    { provide: ConfigToken, useValue: { useSetInputAPI: true } },
    AngularDelegate,
    provideAppInitializer(() => {
      // Shows its elements at once: here they need not wait for a server's markup to come alive.
      document.documentElement.classList.add('ion-ce');
      initialize();
    }),
  ]);
}
