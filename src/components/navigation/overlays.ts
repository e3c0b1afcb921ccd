import { type Injector, runInInjectionContext } from '@angular/core';
import { AlertController } from '@ionic/angular/alert-controller';
import { LoadingController } from '@ionic/angular/loading-controller';
import { ModalController } from '@ionic/angular/modal-controller';
import { PopoverController } from '@ionic/angular/popover-controller';

/** What the framework lays over the screens, but for the notices: a sixth of the program, loaded apart. */
export const makeOverlays = (injector: Injector) =>
  runInInjectionContext(injector, () => ({
    modals: new ModalController(),
    popovers: new PopoverController(),
    alerts: new AlertController(),
    loadings: new LoadingController(),
  }));
