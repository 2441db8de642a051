import { event, request } from '../declare.ts';
import type { Answer } from '../failure.ts';

/** A place that a link leads to. */
export interface DeepLinkTarget {
  bucket: string;
  prefix?: string | undefined;
  region?: string | undefined;
  /** The saved account that is to open it; otherwise it is who is signed in. */
  accountId?: string | undefined;
}

/** Links that open a bucket or a profile in the program. */
export const deepLinkRequests = {
  /**
   * Copies a link; one that the program would not open makes the request fail. Refused on a read-only profile by
   * its name.
   */
  copyCorvaneDeepLink: request<string, void>('mirelo:copy-deep-link', 'changes'),
  /** Tells whether the place can be listed. Nothing changes by that, neither who is signed in nor the Region. */
  checkMireloLinkTarget: request<DeepLinkTarget, Answer>('mirelo:check-deep-link-target', 'reads'),
};

/** A link that the program was opened with; the window gets it even if it came before anyone listened. */
export const deepLinkOpened = event<string>('mirelo:deep-link');
