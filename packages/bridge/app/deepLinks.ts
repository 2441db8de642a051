import { event, request } from '../declare.ts';

/** Links that open a bucket or a profile in the program. */
export const deepLinkRequests = {
  /**
   * Copies a link; one that the program would not open makes the request fail. Refused on a read-only profile by
   * its name.
   */
  copyCorvaneDeepLink: request<string>('mirelo:copy-deep-link', 'changes'),
  checkMireloLinkTarget: request('mirelo:check-deep-link-target', 'reads'),
};

/** A link that the program was opened with; the window gets it even if it came before anyone listened. */
export const deepLinkOpened = event<string>('mirelo:deep-link');
