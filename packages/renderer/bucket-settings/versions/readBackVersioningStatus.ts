import type { Versioning, VersioningStatus } from '@corvane/bridge/bucket-settings/versions.ts';
import { messageOf } from '../../answers/messageOf.ts';

/** What S3 tells after a change of a bucket's versioning. If neither confirmed nor cancelled, it may still show later. */
export interface VersioningReadBack {
  /** The status is the one that was asked for. */
  confirmed: boolean;
  /** Nobody waited for it any longer. */
  cancelled: boolean;
  /** What was read last; missing when nothing could be. */
  last?: VersioningStatus | undefined;
  /** Why the last reading failed. */
  lastError?: string | undefined;
}

/** The wait before each reading. */
const VERSIONING_READBACK_DELAYS_MS = [0, 1_000, 2_000, 3_000, 4_000];

/** Reads the status until it is the requested one: for some time after a change, S3 may tell the old one. */
export async function readBackVersioningStatus(
  requested: Versioning,
  read: () => Promise<VersioningStatus>,
  signal: AbortSignal,
): Promise<VersioningReadBack> {
  const aborted = new Promise<never>((_, reject) => {
    if (signal.aborted) reject();
    signal.addEventListener('abort', reject);
  });
  let last: VersioningStatus | undefined;
  let lastError: string | undefined;
  for (const delay of VERSIONING_READBACK_DELAYS_MS) {
    try {
      await Promise.race([aborted, new Promise((resolve) => setTimeout(resolve, delay))]);
      last = await Promise.race([aborted, read()]);
      if (last.status === requested) return { confirmed: true, cancelled: false, last };
      lastError = undefined;
    } catch (error) {
      if (signal.aborted) return { confirmed: false, cancelled: true, last, lastError };
      lastError = messageOf(error, '');
    }
  }
  return { confirmed: false, cancelled: false, last, lastError };
}
