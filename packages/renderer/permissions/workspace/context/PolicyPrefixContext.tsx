/*
 * Lists the folders at the top of a bucket, each with an ARN pattern that covers everything below
 * it. The hook looks at a limited number of keys, so the component says whenever the result may be
 * incomplete.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { bucketArn } from '../../../text/s3Addresses.ts';
import { InlineNotice, NoticeButton, Skeleton } from '../../../ui/index.ts';
import { ContextFieldRow } from './ContextFieldRow.tsx';
import { ContextNote } from './ContextNote.tsx';
import { PREFIX_LIST_LIMIT, useTopLevelPrefixes } from './useTopLevelPrefixes.ts';

/** What the bucket's folders are called in policies. */
export function PolicyPrefixContext({ bucketName }: { bucketName: string }) {
  const reading = useTopLevelPrefixes(bucketName);
  if (reading.isPending) return <Skeleton />;
  // Only a failed first load ends here; if a later refetch fails, the list already read stays in
  // view.
  if (reading.isLoadingError)
    return (
      <InlineNotice variant="danger">
        Couldn’t list prefixes: {reading.error.message}
        <NoticeButton loading={reading.isFetching} onClick={() => reading.refetch()}>
          Retry
        </NoticeButton>
      </InlineNotice>
    );
  const { prefixes, isTruncated } = reading.data;
  // An empty list from a truncated reading does not prove that the bucket has no folders, so the
  // limit is then named in the sentence.
  if (!prefixes.length)
    return (
      <ContextNote>
        No top-level prefixes{isTruncated && ` in the first ${PREFIX_LIST_LIMIT} keys`}.
      </ContextNote>
    );
  return (
    <>
      <ContextNote>Copy a prefix ARN to use as a policy Resource.</ContextNote>
      <ul aria-label="Bucket prefixes">
        {prefixes.map((prefix) => (
          <li key={prefix}>
            <ContextFieldRow label={visibleName(prefix)} text={`${bucketArn(bucketName)}/${prefix}*`} />
          </li>
        ))}
      </ul>
      {isTruncated && (
        <ContextNote>
          Showing prefixes from the first {PREFIX_LIST_LIMIT} keys only; the bucket has more.
        </ContextNote>
      )}
    </>
  );
}
