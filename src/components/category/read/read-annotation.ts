import { afterNextRender, Component, effect, ElementRef, inject, input, output } from '@angular/core';
import { cleanMarkup } from '../../clean-markup';

/** What an editor leaves behind when its last word is deleted. */
const onlyLineBreaks = /^(?:\s|<\/?(?:br|div|p)\s*\/?>)*$/i;

/** The field under a verse in which the user writes. It shows what is stored, unless that is behind what is typed. */
@Component({
  selector: 'read-annotation',
  host: {
    class: 'annotation',
    contenteditable: 'true',
    role: 'textbox',
    'aria-multiline': 'true',
    dir: 'auto',
    '[attr.aria-label]': 'placeholder()',
    '[attr.data-placeholder]': 'placeholder()',
    '(input)': 'typed()',
    '(focus)': 'annotationFocused.emit()',
    '(blur)': 'annotationBlurred.emit()',
    '(keydown.escape)': 'leave()',
  },
  template: '',
})
export class ReadAnnotation {
  private readonly field = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /** The user's own markup. */
  readonly text = input.required<string>();
  readonly placeholder = input.required<string>();
  /** Just made: it takes the keys at once. */
  readonly created = input(false);
  readonly updateAnnotation = output<string>();
  readonly annotationFocused = output();
  readonly annotationBlurred = output();
  /** Some of it hasn't come back as stored. */
  private ahead = false;

  constructor() {
    effect(() => {
      const html = cleanMarkup(this.text());
      const focused = document.activeElement === this.field;
      if (this.field.innerHTML === html) this.ahead = false;
      else if (!focused || !this.ahead) {
        this.field.innerHTML = html;
        if (focused) getSelection()?.setPosition(this.field, this.field.childNodes.length);
      }
    });
    afterNextRender(() => {
      if (this.created()) this.field.focus({ preventScroll: true });
    });
  }

  /** Back to the verse, from where the keys lead on. */
  protected leave(): void {
    this.field.parentElement?.querySelector<HTMLElement>('.text')?.focus({ preventScroll: true });
  }

  protected typed(): void {
    const html = this.field.innerHTML;
    const empty = onlyLineBreaks.test(html);
    // So that the hint shows again.
    if (empty) this.field.replaceChildren();
    this.ahead = true;
    this.updateAnnotation.emit(empty ? '' : html);
  }
}
