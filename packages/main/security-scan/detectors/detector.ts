import type { Severity } from '@corvane/bridge/security-scan/findings.ts';

/** Where something was found, and what may be shown of it. */
export interface Hit {
  position: number;
  evidence: string;
}

export interface Detector {
  category: string;
  /** Its name for the user. */
  detector: string;
  severity: Severity;
  /** Gets each byte as a character, so that positions count bytes. */
  find(bytes: string): Iterable<Hit>;
}
