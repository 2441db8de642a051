/*
 * Reads a bucket's tags and hands the reading to a form, together with the function that saves its
 * edits. Loading and a failed first read are shown in place of the form, so nothing can be edited
 * before the tags are known.
 */
import { MAX_TAGS_PER_BUCKET, type TagEdits } from '@corvane/bridge/bucket-settings/tags.ts';
import { PageState } from '../../ui/index.ts';
import { ReadFailure } from '../ReadFailure.tsx';
import { TagsForm } from './TagsForm.tsx';
import { useBucketTagging, useDeleteBucketTagging, usePutBucketTagging } from './useBucketTagging.ts';

/** Shows and changes the tags of a bucket. Mount it anew for each bucket. */
export function BucketTagsSection({ bucketName }: { bucketName: string }) {
  const reading = useBucketTagging(bucketName);
  const put = usePutBucketTagging();
  const remove = useDeleteBucketTagging();
  const send = async ({ seen, tags }: TagEdits) => {
    // An empty list goes out as a delete, not as a put of no tags. Both carry `seen`, the tags
    // that the edits began from, and the returned text tells the user which of the two happened.
    if (tags.length) {
      await put({ bucketName, seen, tags });
      return { title: 'Saved', message: 'Bucket tags updated' };
    }
    await remove({ bucketName, seen });
    return { title: 'Tags Removed', message: 'All bucket tags removed' };
  };
  if (reading.isPending) return <PageState variant="loading" title="Loading tags..." />;
  if (reading.isLoadingError) {
    return <ReadFailure what="the bucket's tags" permission="s3:GetBucketTagging" reading={reading} />;
  }
  return (
    <TagsForm
      title="Bucket Tags"
      nothing="No bucket tags. Add tags for cost allocation and organization."
      most={MAX_TAGS_PER_BUCKET}
      reading={reading}
      send={send}
    />
  );
}
