import { delay, filter, fromEvent, map, NEVER, type Observable } from 'rxjs';
import { ScreenKeyboard } from '../device';

const slide = 300; // ms until the keyboard stands

/** A web view tells of its keyboard only through the focus: it comes and goes with a field that takes text. */
export class FocusKeyboard extends ScreenKeyboard {
  readonly willShow$ = moves('focusin');
  readonly didShow$ = this.willShow$.pipe(delay(slide));
  readonly willHide$ = moves('focusout');
}

export class NoKeyboard extends ScreenKeyboard {
  readonly willShow$ = NEVER;
  readonly didShow$ = NEVER;
  readonly willHide$ = NEVER;
}

/** From one field straight into the next, the keyboard stays. */
const moves = (event: 'focusin' | 'focusout'): Observable<void> =>
  fromEvent<FocusEvent>(document, event).pipe(
    filter(({ target, relatedTarget }) => takesText(target) && !takesText(relatedTarget)),
    map(() => undefined),
  );

const withoutText = ['button', 'checkbox', 'color', 'file', 'image', 'radio', 'range', 'reset', 'submit'];

function takesText(element: EventTarget | null): boolean {
  if (element instanceof HTMLInputElement) return !element.readOnly && !withoutText.includes(element.type);
  return element instanceof HTMLTextAreaElement || (element instanceof HTMLElement && element.isContentEditable);
}
