import type { RendererErrorReport } from '@corvane/bridge/app/diagnostics.ts';

/** An error as it is kept: redacted, and of limited length. */
export interface CapturedError {
  /** ISO 8601, in UTC. */
  timestamp: string;
  /** The process that failed. */
  source: 'main' | 'renderer' | 'gpu';
  kind:
    | 'uncaughtException'
    | 'unhandledRejection'
    | 'render-process-gone'
    | 'child-process-gone'
    | 'unresponsive'
    | RendererErrorReport['kind'];
  message: string;
  stack?: string;
}

/** The last errors, the oldest first. */
export class ErrorRingBuffer {
  readonly #capacity: number;
  #entries: CapturedError[] = [];

  constructor(capacity: number) {
    this.#capacity = capacity;
  }

  get size(): number {
    return this.#entries.length;
  }

  push(entry: CapturedError): void {
    this.#entries = [...this.#entries, entry].slice(-this.#capacity);
  }

  list(): CapturedError[] {
    return [...this.#entries];
  }
}

/** The errors as lines of a text, each with its stack indented below it. */
export function formatCapturedErrors(entries: readonly CapturedError[]): string {
  if (entries.length === 0) return '(none)';
  return entries
    .map(({ timestamp, source, kind, message, stack }) => {
      const head = `${timestamp} [${source}/${kind}] ${message}`;
      return stack ? `${head}\n    ${stack.replaceAll('\n', '\n    ')}` : head;
    })
    .join('\n');
}
