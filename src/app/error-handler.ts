import { ErrorHandler as AngularErrorHandler, inject, Injectable, Injector } from '@angular/core';
import { Router } from '@angular/router';

import { LoggingService } from '../logging/logging.service';

/** Logs whatever nobody caught, with the page it happened on. */
@Injectable({ providedIn: 'root' })
export class ErrorHandler implements AngularErrorHandler {
  private readonly logger = inject(LoggingService).getLogger('ErrorHandler');
  private readonly injector = inject(Injector);

  handleError(error: unknown): void {
    // The router needs the error handler itself, so it is looked up late.
    this.logger.error('handleError', this.injector.get(Router).url, ...partsOf(error));
  }
}

function partsOf(error: unknown): unknown[] {
  if (error instanceof Error) {
    return [error.name, error.message];
  }
  if (typeof error === 'string') {
    return [error];
  }
  if (typeof error !== 'object') {
    return [];
  }
  return [error && Object.hasOwn(error, 'toString') ? String(error) : limitObjectDepth(error, 2)];
}

/** A copy of a value, cut at so many levels, for logs: an error may hold on to half the app. */
export function limitObjectDepth(value: unknown, depth: number): unknown {
  if (typeof value !== 'object' || value === null) {
    return value;
  }
  if (depth <= 0) {
    return {};
  }
  const members = Object.entries(value).filter(([, member]) => typeof member !== 'function');
  return Object.fromEntries(
    members.map(([name, member]) => [
      name,
      typeof member === 'object' && member && depth === 1
        ? '[object Object]'
        : limitObjectDepth(member, depth - 1),
    ]),
  );
}
