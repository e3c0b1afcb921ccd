import { inject, Injectable } from '@angular/core';
import { Network, NoAnswer } from '../platform/network';

/** A part of the app that could not be fetched; browsers tell so only in words. */
const isMissingPart = (e: unknown): boolean => /import(ed|ing) (a )?module/i.test(String(e));

/** What the user is told of a failure. */
@Injectable({ providedIn: 'root' })
export class Failures {
  private readonly network = inject(Network);

  /** The key of its text. A damaged file or a full disk is not blamed on the network. */
  reason(e: unknown): string {
    const away = !this.network.online && (e instanceof NoAnswer || isMissingPart(e));
    return away ? 'HOME_NO_INTERNET' : 'GENERAL_ACTION_FAILED';
  }
}
