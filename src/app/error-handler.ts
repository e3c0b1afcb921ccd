import { ErrorHandler, inject, Injectable } from '@angular/core';
import { LoggerService } from '../services/logger';

/** Errors that nothing else handled are logged; the app goes on. */
@Injectable()
export class AppErrorHandler extends ErrorHandler {
  private readonly loggerService = inject(LoggerService);

  override handleError(error: unknown): void {
    super.handleError(error);
    this.loggerService.error(error);
  }
}
