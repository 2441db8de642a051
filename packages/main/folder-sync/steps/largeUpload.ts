import type { PreserveSet } from '../../s3/preserveSet.ts';
import type { WriteCondition } from '../../s3/writeOnCondition.ts';
import type { PlannedUpload } from '../plan/planPush.ts';

/** A file that is to be sent in parts, with all that its object is to have. */
export interface LargeUpload {
  upload: Pick<PlannedUpload, 'relPath' | 'absolutePath' | 'size' | 'md5'>;
  condition: WriteCondition;
  contentType: string;
  /** What is noted about the content. */
  metadata: Record<string, string>;
  /** What is kept of the object that it replaces. */
  preserve?: PreserveSet | undefined;
  /** Everybody may read it, where the bucket allows that. */
  isPublic?: boolean | undefined;
  /** Go on with an earlier upload or fail: for who does not know all that a new object is to have. */
  isOnlyResumed?: boolean | undefined;
}
