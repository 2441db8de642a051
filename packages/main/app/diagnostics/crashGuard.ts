import { homedir } from 'node:os';
import { describeError } from '@corvane/bridge/app/describeError.ts';
import { reportLimits } from '@corvane/bridge/app/diagnostics.ts';
import { rateLimit } from '@corvane/bridge/app/rateLimit.ts';
import { redactDiagnostics, safeTruncate } from '@corvane/bridge/app/redaction/index.ts';
import type { GoneHelper, Shell, ShellWindow } from '@corvane/shell';
import { type CapturedError, ErrorRingBuffer, formatCapturedErrors } from './capturedErrors.ts';
import { showFatalDialog } from './fatalDialog.ts';

export interface CrashGuardOptions {
  /** Where errors are told that nothing has caught; the running process unless given. */
  process?: Pick<NodeJS.Process, 'on' | 'off'>;
  app?: Pick<Shell['app'], 'on' | 'off' | 'exit'>;
  /** Where gone and busy pages and processes are told. */
  windows?: Pick<Shell['windows'], 'on' | 'off'>;
  homeDir?: string;
  /** How many errors are kept. */
  capacity?: number;
  /** How many errors are logged in each period of `windowMs`. */
  maxLogsPerWindow?: number;
  windowMs?: number;
  /** The time in milliseconds. */
  now?: () => number;
  log: Pick<Shell['log'], 'error' | 'warn'>;
  /** Without it, no error is shown. */
  dialog?: Pick<Shell['dialogs'], 'showMessageBox'>;
  copyText?: (text: string) => Promise<void>;
  /** Hears of every uncaught exception. */
  onFatal?: (entry: CapturedError) => void;
}

let installed: CrashGuard | undefined;

/** Begins to capture what fails in this process and in those behind the windows. There is one guard at a time. */
export function installCrashGuard(options: CrashGuardOptions): CrashGuard {
  installed ??= new CrashGuard(options);
  return installed;
}

/** The guard that is at work, if any. */
export function getCrashGuard(): CrashGuard | undefined {
  return installed;
}

/**
 * Keeps the process running after an uncaught exception, and keeps each failure: redacted, in memory and in the log.
 * The first uncaught exception is also shown to the user. Nothing is sent anywhere.
 */
export class CrashGuard {
  readonly buffer: ErrorRingBuffer;
  readonly #options: CrashGuardOptions;
  readonly #process: NonNullable<CrashGuardOptions['process']>;
  readonly #homeDir: string;
  readonly #now: () => number;
  readonly #mayLog: (now: number) => boolean;
  #suppressed = 0;
  #dialogShown = false;
  #isEnding = false;
  #provider: (() => Promise<string>) | undefined;

  constructor(options: CrashGuardOptions) {
    const { capacity = 50, maxLogsPerWindow = 20, windowMs = 10_000, now = Date.now } = options;
    this.#options = options;
    this.#process = options.process ?? process;
    this.#homeDir = options.homeDir ?? homedir();
    this.#now = now;
    this.#mayLog = rateLimit(maxLogsPerWindow, windowMs, now());
    this.buffer = new ErrorRingBuffer(capacity);

    const { app, windows } = options;
    this.#process.on('uncaughtException', this.#onException);
    this.#process.on('unhandledRejection', this.#onRejection);
    app?.on('last-moment', this.#onLastMoment);
    windows?.on('opened', this.#onWindow);
    windows?.on('process-gone', this.#onHelperGone);
  }

  /** Captures one error. */
  record(
    source: CapturedError['source'],
    kind: CapturedError['kind'],
    message: string,
    stack?: string,
  ): CapturedError {
    const now = this.#now();
    const entry: CapturedError = {
      timestamp: new Date(now).toISOString(),
      source,
      kind,
      message: this.#redact(message, reportLimits.message),
      ...(stack && { stack: this.#redact(stack, reportLimits.stack) }),
    };
    this.buffer.push(entry);
    if (this.#mayLog(now)) {
      const head = `[CrashGuard] ${source}/${kind}: ${entry.message}`;
      this.#options.log.error(entry.stack ? `${head}\n${entry.stack}` : head);
    } else this.#suppressed += 1;
    return entry;
  }

  /** What writes the whole diagnostics text. Until it is set, a report of the errors alone takes its place. */
  setDiagnosticsProvider(provider: () => Promise<string>): void {
    this.#provider = provider;
  }

  /** How many errors were kept out of the log because too many came at once. */
  suppressedLogCount(): number {
    return this.#suppressed;
  }

  /** Whether the user was shown an error; that happens once. */
  dialogShown(): boolean {
    return this.#dialogShown;
  }

  /** Ends the guard's work, but for the windows that are open already. */
  uninstall(): void {
    const { app, windows } = this.#options;
    this.#process.off('uncaughtException', this.#onException);
    this.#process.off('unhandledRejection', this.#onRejection);
    app?.off('last-moment', this.#onLastMoment);
    windows?.off('opened', this.#onWindow);
    windows?.off('process-gone', this.#onHelperGone);
    if (installed === this) installed = undefined;
  }

  readonly #onException = (error: unknown): void => {
    const { message, stack } = describeError(error, longestRecord);
    const entry = this.record('main', 'uncaughtException', message, stack);
    try {
      this.#options.onFatal?.(entry);
    } catch {
      // The error itself is kept, and shown next.
    }
    this.#showDialog(entry);
  };

  readonly #onRejection = (reason: unknown): void => {
    const { message, stack } = describeError(reason, longestRecord);
    this.record('main', 'unhandledRejection', message, stack);
  };

  readonly #onLastMoment = (): void => {
    this.#isEnding = true;
  };

  readonly #onWindow = (window: ShellWindow): void => {
    window.on('crashed', (details) =>
      this.record('renderer', 'render-process-gone', `Renderer process gone: ${howItWent(details)}`),
    );
    window.on('unresponsive', () => this.record('renderer', 'unresponsive', 'Renderer stopped responding'));
  };

  readonly #onHelperGone = (gone: GoneHelper): void => {
    const source = gone.type === 'GPU' ? 'gpu' : 'main';
    this.record(source, 'child-process-gone', `${gone.type} process gone: ${howItWent(gone)}`);
  };

  #redact(text: string, longest: number): string {
    return redactDiagnostics(safeTruncate(text, longest), this.#homeDir).slice(0, longest);
  }

  #showDialog({ message }: CapturedError): void {
    const { dialog, app, log } = this.#options;
    // No window may open any more once the program ends.
    if (!dialog || this.#dialogShown || this.#isEnding) return;
    this.#dialogShown = true;
    const describeFailure = (error: unknown) =>
      this.#redact(describeError(error, longestRecord).message, reportLimits.message).slice(0, 500);
    showFatalDialog(message, {
      dialog,
      log,
      describeFailure,
      copyDiagnostics: () => this.#copyDiagnostics(),
      quit: () => app?.exit(1),
    }).catch((error) => log.warn('[CrashGuard] Fatal-error dialog failed', describeFailure(error)));
  }

  async #copyDiagnostics(): Promise<void> {
    const { copyText } = this.#options;
    if (!copyText) throw new Error('The clipboard is not available');
    const text = this.#provider ? await this.#provider() : formatFallbackBundle(this.buffer.list());
    await copyText(redactDiagnostics(text, this.#homeDir));
  }
}

/** A thrown record that is no error is told as JSON, up to this length. */
const longestRecord = 2_000;

function howItWent({ reason, exitCode }: { reason?: string; exitCode?: number }): string {
  return `${reason || 'unknown'} (exit code ${exitCode ?? '?'})`;
}

function formatFallbackBundle(entries: readonly CapturedError[]): string {
  return [
    'Corvane diagnostics (partial — captured before startup finished)',
    '',
    'Recent errors:',
    formatCapturedErrors(entries),
  ].join('\n');
}
