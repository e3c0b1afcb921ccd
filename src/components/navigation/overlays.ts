import { Injector } from '@angular/core';
import { AlertController } from '@ionic/angular/alert-controller';
import { LoadingController } from '@ionic/angular/loading-controller';
import { ModalController } from '@ionic/angular/modal-controller';
import { PopoverController } from '@ionic/angular/popover-controller';

/** What can lie over the screens, apart from notices. */
export function makeOverlays(parent: Injector) {
  const injector = Injector.create({ parent, providers: [ModalController, PopoverController] });
  return {
    modals: injector.get(ModalController),
    popovers: injector.get(PopoverController),
    alerts: injector.get(AlertController),
    loadings: injector.get(LoadingController),
  };
}
