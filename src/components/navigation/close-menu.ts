import { firstValueFrom, fromEvent, merge } from 'rxjs';

/** Closes a side menu, also one that still slides in and would miss the order. */
export async function closeMenu(menu: HTMLIonMenuElement): Promise<void> {
  if (menu.classList.contains('show-menu') && !(await menu.isOpen())) {
    await firstValueFrom(merge(fromEvent(menu, 'ionDidOpen'), fromEvent(menu, 'ionDidClose')));
  }
  await menu.close();
}
