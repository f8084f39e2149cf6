import { bootstrapApplication } from '@angular/platform-browser';

import { AppComponent } from './app/app.component';
import { appConfig } from './app/app.config';

// Missing on iPhones before iOS 17 and in Android web views before 120.
URL.canParse ??= (address, base) => {
  try {
    return !!new URL(address, base);
  } catch {
    return false;
  }
};

bootstrapApplication(AppComponent, appConfig).catch((error: unknown) => console.error(error));
