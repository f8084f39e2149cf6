import { Injectable, isDevMode } from '@angular/core';

import { mask } from './mask';

export const LogLevel = { ALL: 0, TRACE: 1, DEBUG: 2, INFO: 3, WARN: 4, ERROR: 5, OFF: 6 } as const;
export type LogLevelName = keyof typeof LogLevel;

export interface LogEvent {
  readonly logger: string;
  readonly level: LogLevelName;
  readonly time: Date;
  /** The method that logged, then what it had to say, with every secret masked. */
  readonly parts: readonly unknown[];
}

export interface LogAppender {
  append(event: LogEvent): void;
}

/** The levels that single loggers take; the others keep theirs. */
export interface LoggingConfig {
  readonly logLevels?: readonly { readonly loggerName: string; readonly level?: string }[];
}

/** One class's own log. Each call names the method first. */
export class Logger {
  constructor(
    readonly name: string,
    private readonly service: LoggingService,
  ) {}

  trace(method: string, ...parts: unknown[]): void {
    this.service.log(this.name, 'TRACE', method, parts);
  }

  debug(method: string, ...parts: unknown[]): void {
    this.service.log(this.name, 'DEBUG', method, parts);
  }

  info(method: string, ...parts: unknown[]): void {
    this.service.log(this.name, 'INFO', method, parts);
  }

  warn(method: string, ...parts: unknown[]): void {
    this.service.log(this.name, 'WARN', method, parts);
  }

  error(method: string, ...parts: unknown[]): void {
    this.service.log(this.name, 'ERROR', method, parts);
  }
}

/** The app's logs: named loggers, each with a level, and the places that their events go to. */
@Injectable({ providedIn: 'root' })
export class LoggingService {
  private readonly loggers = new Map<string, Logger>();
  private readonly levels = new Map<string, number>();
  private readonly appenders: LogAppender[] = [consoleAppender];
  private readonly defaultLevel = isDevMode() ? LogLevel.DEBUG : LogLevel.INFO;

  getLogger(name: string): Logger {
    let logger = this.loggers.get(name);
    if (!logger) {
      logger = new Logger(name, this);
      this.loggers.set(name, logger);
    }
    return logger;
  }

  addAppender(appender: LogAppender): void {
    this.appenders.push(appender);
  }

  configure(config: LoggingConfig): void {
    for (const { loggerName, level } of config.logLevels ?? []) {
      const name = level?.toUpperCase() ?? '';
      if (Object.hasOwn(LogLevel, name)) {
        this.levels.set(loggerName, LogLevel[name as LogLevelName]);
      }
    }
  }

  /** Masks here, once, so that no caller and no appender has to think of it. What is logged never fails a caller. */
  log(logger: string, level: LogLevelName, method: string, parts: readonly unknown[]): void {
    if (LogLevel[level] < (this.levels.get(logger) ?? this.defaultLevel)) {
      return;
    }
    try {
      const event = { logger, level, time: new Date(), parts: [method, ...parts.map(mask)] };
      for (const appender of this.appenders) {
        appender.append(event);
      }
    } catch (error) {
      console.error('A log event was lost', logger, method, mask(error));
    }
  }
}

/** An event's parts as one text, for logs that hold text. */
export function eventText({ parts }: LogEvent): string {
  return parts.map((part) => (typeof part === 'string' ? part : JSON.stringify(part))).join(' ');
}

const consoleAppender: LogAppender = {
  append({ logger, level, parts }) {
    const write = level === 'ERROR' ? console.error : level === 'WARN' ? console.warn : console.debug;
    write(`[${logger}]`, ...parts);
  },
};
