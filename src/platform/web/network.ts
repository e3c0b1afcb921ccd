import { fromEvent, map, merge } from 'rxjs';
import { Network } from '../network';

export class PageNetwork extends Network {
  readonly online$ = merge(fromEvent(window, 'online'), fromEvent(window, 'offline')).pipe(map(() => this.online));

  get online(): boolean {
    return navigator.onLine;
  }
}
