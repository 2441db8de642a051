import type { PiiFinding } from '@corvane/bridge/security-scan/findings.ts';

/** What a check knows of something that it has found. About the bucket itself unless it names a key. */
export type NewFinding = Pick<PiiFinding, 'severity' | 'category' | 'detector' | 'evidence'> &
  Partial<Pick<PiiFinding, 'key' | 'bytePosition' | 'sizeBytes' | 'lastModified'>>;
