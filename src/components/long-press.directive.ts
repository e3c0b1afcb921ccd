import { Directive, ElementRef, inject, output } from '@angular/core';

/** Milliseconds. */
const longPress = 500;
/** Pixels by which a resting finger may stray. */
const stray = 10;

/** Tells when something is held down; the click that would follow counts for nothing. */
@Directive({ selector: '[longPress]' })
export class LongPressDirective {
  readonly longPress = output();
  private timer?: ReturnType<typeof setTimeout>;
  private start?: PointerEvent;

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const end = () => clearTimeout(this.timer);
    element.addEventListener('pointerdown', (event) => {
      end();
      this.start = event.isPrimary ? event : undefined;
      if (!event.isPrimary) return;
      this.timer = setTimeout(() => {
        this.start = undefined;
        this.longPress.emit();
      }, longPress);
    });
    element.addEventListener('pointermove', ({ clientX, clientY }) => {
      if (this.start && Math.hypot(clientX - this.start.clientX, clientY - this.start.clientY) > stray) end();
    });
    for (const name of ['pointerup', 'pointercancel', 'pointerleave'] as const) element.addEventListener(name, end);
    // Phones would open a menu of their own.
    element.addEventListener('contextmenu', (event) => {
      if (event.pointerType !== 'mouse') event.preventDefault();
    });
    element.addEventListener(
      'click',
      (event) => {
        if (!this.start && event.detail) event.stopImmediatePropagation();
      },
      { capture: true },
    );
  }
}
