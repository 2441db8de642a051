import { explainFailure } from '../../failures/index.ts';
import { InlineNotice, NoticeButton } from '../../ui/index.ts';

interface Props {
  error: Error | null;
  isRetrying: boolean;
  onRetry: () => void;
}

/** Says why versions could not be listed. What was listed before can stand beside it. */
export function ListFailure({ error, isRetrying, onRetry }: Props) {
  return (
    <InlineNotice variant="danger" title="Couldn't list versions">
      {explainFailure(error, 'Unknown error.', 's3:ListBucketVersions')}
      <NoticeButton loading={isRetrying} onClick={onRetry}>
        Try again
      </NoticeButton>
    </InlineNotice>
  );
}
