import { appendFileSync, mkdirSync, renameSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { inspect } from 'node:util';
import { oneEntry } from './oneEntry.ts';

const LEVELS = ['error', 'warn', 'info', 'debug'] as const;

/** How much a message matters, the gravest first. */
type LogLevel = (typeof LEVELS)[number];

/** The program's log. Writing to it never fails, and a message is in the file when the call returns. */
export interface LogFile extends Record<LogLevel, (...values: unknown[]) => void> {
  readonly path: string;
  /** Messages of less weight than this are left out. */
  level: LogLevel;
}

interface LogFileOptions {
  level?: LogLevel;
  /** A file that would grow beyond this becomes `main.old.log`. */
  maxBytes?: number;
  /** Is given every line that is logged, for example to show it on a terminal. */
  echo?: (line: string) => void;
}

/** Opens the log `main.log` in a folder, which is made when it is missing. */
export function createLogFile(folder: string, options: LogFileOptions = {}): LogFile {
  const { level = 'info', maxBytes = 5 * 1024 * 1024, echo } = options;
  const path = join(folder, 'main.log');

  const append = (line: string) => {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    const size = statSync(path, { throwIfNoEntry: false })?.size ?? 0;
    if (size > 0 && size + Buffer.byteLength(line) > maxBytes) {
      attempt(() => renameSync(path, join(folder, 'main.old.log')));
    }
    appendFileSync(path, line, { mode: 0o600 });
  };
  const write = (messageLevel: LogLevel, values: unknown[]) => {
    if (LEVELS.indexOf(messageLevel) > LEVELS.indexOf(log.level)) return;
    attempt(() => {
      const text = values.map((value) => (typeof value === 'string' ? value : inspect(value))).join(' ');
      const line = oneEntry(`[${timestamp(new Date())}] ${`[${messageLevel}]`.padEnd(7)} ${text}`);
      attempt(() => append(`${line}\n`));
      echo?.(line);
    });
  };
  const log: LogFile = {
    path,
    level,
    error: (...values) => write('error', values),
    warn: (...values) => write('warn', values),
    info: (...values) => write('info', values),
    debug: (...values) => write('debug', values),
  };
  return log;
}

/** Local time, as in 2026-01-02 03:04:05.678. */
function timestamp(time: Date): string {
  const local = new Date(time.getTime() - time.getTimezoneOffset() * 60_000);
  return local.toISOString().slice(0, -1).replace('T', ' ');
}

function attempt(action: () => void): void {
  try {
    action();
  } catch {
    // There is no place left to report it.
  }
}
