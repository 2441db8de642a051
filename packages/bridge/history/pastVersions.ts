import type { VersionAddress, versionRequests } from '../bucket-settings/versions.ts';
import { type InputOf, type ReplyOf, request } from '../declare.ts';
import type { Answer } from '../failure.ts';
import type { ObjectPreview } from '../objects/browsing.ts';

/** The largest version that is read as a text, in bytes. */
export const VERSION_DIFF_MAX_BYTES = 2 * 1024 ** 2;

/** Single past versions of an object. */
export const pastVersionRequests = {
  timeTravelPreviewAtVersion: request<VersionAddress, ObjectPreview>('timeTravel:previewAtVersion', 'reads'),
  /** Does what `restoreObjectVersion` does. */
  timeTravelRestoreSingleObject: request<
    InputOf<typeof versionRequests.restoreObjectVersion>,
    ReplyOf<typeof versionRequests.restoreObjectVersion>
  >('timeTravel:restoreSingleObject', 'changes'),
  /**
   * In UTF-8, as a Blob, which crosses without holding up the window. Refuses with "TooLarge", "Binary" or "InvalidObjectState"
   * what can only be compared by its metadata.
   */
  versionDiffGetVersionText: request<VersionAddress, Answer<{ text: Blob }>>(
    'versionDiff:getVersionText',
    'reads',
  ),
};
