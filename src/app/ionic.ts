import type { Provider } from '@angular/core';
import { AngularDelegate, ConfigToken } from '@ionic/angular/common';
import { initialize, type IonicConfig } from '@ionic/core/components';

/** The framework's start, without the router that `provideIonicAngular` brings along: a tenth of the whole app. */
export function startIonic(config: IonicConfig): Provider[] {
  document.documentElement.classList.add('ion-ce');
  initialize(config);
  return [{ provide: ConfigToken, useValue: config }, AngularDelegate];
}
