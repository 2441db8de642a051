import { messageOf } from '../../messageOf.ts';
import { InlineNotice, NoticeButton } from '../../ui/index.ts';
import type { useInspection } from './useInspection.ts';

interface Props {
  inspection: ReturnType<typeof useInspection>;
  /** A legal hold or retention is to be set, which only some buckets have. */
  isLock: boolean;
}

/** What the inspection has to say about a change, or why there was none. */
export function InspectionNotices({ inspection, isLock }: Props) {
  if (inspection.isFetching) return null;
  if (!inspection.isSuccess) {
    return (
      <InlineNotice variant="danger" title="The selected objects could not be inspected">
        {messageOf(inspection.error, '')}
        <NoticeButton onClick={() => inspection.refetch()}>Try again</NoticeButton>
      </InlineNotice>
    );
  }
  const { objects, warnings } = inspection.data;
  const hasNoVersions = objects.length > 0 && objects.every(({ versionId }) => !versionId);
  const texts = [...warnings];
  // Object Lock brings versions with it.
  if (isLock && hasNoVersions)
    texts.push('This bucket has no versions, and so no Object Lock: S3 will refuse this.');
  if (!texts.length) return null;
  return (
    <InlineNotice variant="warning">
      {texts.map((text) => (
        <p key={text}>{text}</p>
      ))}
    </InlineNotice>
  );
}
