import type { RunKeys } from './keyForms.ts';

/** What code and commands sign with, and where they work. */
export interface RunCredentials extends RunKeys {
  region: string;
}

/** One run of code that the user has approved. */
export interface CodeExecution {
  code: string;
  language: string;
  credentials: RunCredentials;
  /** In milliseconds. */
  timeout?: number | undefined;
  /** How it reaches AWS: variables for proxy, certificates and the address of AWS, without any key. */
  network: Readonly<Record<string, string>>;
  /** Ends it when the user signs out or the program ends. Its reason is what the user reads. */
  signal: AbortSignal;
}

/** A run whose time is settled. */
export type TimedExecution = CodeExecution & { timeout: number };
