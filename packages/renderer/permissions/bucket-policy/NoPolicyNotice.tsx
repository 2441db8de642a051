import { visibleName } from '@corvane/bridge/visibleText.ts';
import { InlineNotice } from '../../ui/index.ts';

interface Props {
  bucketName: string;
  isReadOnly: boolean;
}

/** Says that a bucket has no policy, and how it gets its first one. */
export function NoPolicyNotice({ bucketName, isReadOnly }: Props) {
  return (
    <InlineNotice>
      No bucket policy is attached to <strong>{visibleName(bucketName)}</strong>.
      {!isReadOnly && ' Pick a template above or paste JSON to create one.'}
    </InlineNotice>
  );
}
