import { ErrorHandler, inject, Injectable } from '@angular/core';
import { isMissingPart } from '../components/failures';
import { LoggerService } from '../services/logger';
import { switchToNewRelease } from './cache-worker';

/** Errors that nothing else handled are logged; the app goes on. */
@Injectable()
export class AppErrorHandler extends ErrorHandler {
  private readonly loggerService = inject(LoggerService);

  override handleError(error: unknown): void {
    super.handleError(error);
    // The server has no code of an older release any more.
    if (isMissingPart(error)) void switchToNewRelease();
    this.loggerService.error(error);
  }
}
