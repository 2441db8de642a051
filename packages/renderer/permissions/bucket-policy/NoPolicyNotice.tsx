import { visibleName } from '@corvane/bridge/visibleText.ts';
import { InlineNotice } from '../../ui/index.ts';

/** Says how a bucket gets its first policy. */
export function NoPolicyNotice({ bucketName }: { bucketName: string }) {
  return (
    <InlineNotice>
      No bucket policy is attached to <strong>{visibleName(bucketName)}</strong>. Pick a template above or
      paste JSON to create one.
    </InlineNotice>
  );
}
