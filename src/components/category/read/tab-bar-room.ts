import { effect, inject, type Signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { map, merge } from 'rxjs';
import { ScreenKeyboard } from '../../../platform/device';
import { SettingsService } from '../../../services/settings';

/** Takes the tab bar away while the screen in front, or the keyboard, needs its room. */
export function takeTabBarRoom(inFront: Signal<boolean>, needed: () => boolean): void {
  const settings = inject(SettingsService);
  const keyboard = inject(ScreenKeyboard);
  const typing = toSignal(merge(keyboard.willShow$.pipe(map(() => true)), keyboard.willHide$.pipe(map(() => false))), {
    initialValue: false,
  });
  effect(() => {
    const hidden = needed() || typing();
    if (!inFront() || !settings.getConfigs().showTabs) return;
    if (hidden) settings.hideTabBar();
    else settings.showTabBar();
  });
}
