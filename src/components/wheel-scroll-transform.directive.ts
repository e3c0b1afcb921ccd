import { Directive, ElementRef, inject } from '@angular/core';

/** Pixels that one notch of the wheel moves the row. */
const step = 40;

/** Lets the mouse wheel move a row sideways. */
@Directive({ selector: '[wheelScrollTransform]', host: { '(wheel)': 'scroll($event)' } })
export class WheelScrollTransformDirective {
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  protected scroll(event: WheelEvent): void {
    // A trackpad moves it sideways by itself.
    if (!event.deltaY) return;
    const row = this.element.shadowRoot?.querySelector('.toolbar-content') ?? this.element;
    row.scrollLeft += Math.sign(event.deltaY) * step;
    event.preventDefault();
  }
}
