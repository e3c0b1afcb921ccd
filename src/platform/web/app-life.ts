import { filter, fromEvent, map } from 'rxjs';
import { AppLife } from '../device';

export class PageLife extends AppLife {
  constructor(readonly ended: Promise<void>) {
    super();
  }

  private readonly hidden$ = fromEvent(document, 'visibilitychange').pipe(map(() => document.hidden));
  readonly pause$ = this.hidden$.pipe(
    filter((hidden) => hidden),
    map(() => undefined),
  );
  readonly resume$ = this.hidden$.pipe(
    filter((hidden) => !hidden),
    map(() => undefined),
  );
}
