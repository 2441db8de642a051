import { MAX_TAGS_PER_BUCKET, type Tag } from '@corvane/bridge/bucket-settings/tags.ts';
import { Tags } from 'lucide-react';
import { useState } from 'react';
import { failureTitle } from '../../answers/describeFailure.ts';
import { explainFailure } from '../../failures/index.ts';
import { Button, PageState, SectionTitle } from '../../ui/index.ts';
import { type LastReading, ReadFailure } from '../ReadFailure.tsx';
import { NoSetting } from '../setting/NoSetting.tsx';
import { useFocusAfterWork } from '../setting/useFocusAfterWork.ts';
import { TagFields } from './TagFields.tsx';
import { useBucketTagging, useDeleteBucketTagging, usePutBucketTagging } from './useBucketTagging.ts';
import { type TagDraft, useSaveTags } from './useSaveTags.ts';

/** Shows and changes the tags of a bucket. Mount it anew for each bucket. */
export function BucketTagsSection({ bucketName }: { bucketName: string }) {
  const reading = useBucketTagging(bucketName);
  if (reading.isPending) return <PageState variant="loading" title="Loading tags..." />;
  if (reading.isLoadingError) {
    return <ReadFailure what="the bucket's tags" permission="s3:GetBucketTagging" reading={reading} />;
  }
  return <BucketTags bucketName={bucketName} reading={reading} />;
}

function BucketTags({ bucketName, reading }: { bucketName: string; reading: LastReading<readonly Tag[]> }) {
  const [draft, setDraft] = useState<TagDraft>();
  const put = usePutBucketTagging();
  const remove = useDeleteBucketTagging();
  const saving = useSaveTags({
    // What else S3 has against them, it says itself.
    validate: (tags) => (tags.every(({ key }) => key.trim()) ? undefined : 'Every tag needs a key.'),
    async send({ seen, tags }) {
      if (tags.length) {
        await put({ bucketName, seen, tags });
        return { title: 'Saved', message: 'Bucket tags updated' };
      }
      await remove({ bucketName, seen });
      return { title: 'Tags Removed', message: 'All bucket tags removed' };
    },
    describeFailure: (error) => ({
      title: failureTitle(error),
      message: explainFailure(error, 'Failed'),
    }),
  });
  const saveButton = useFocusAfterWork(saving.isPending);
  const discard = () => {
    saving.clearProblem();
    setDraft(undefined);
  };
  return (
    <form
      data-unsaved={draft && ''}
      className="grid gap-2"
      onSubmit={(event) => {
        event.preventDefault();
        if (draft) void saving.save(draft, discard);
      }}
    >
      <TagFields
        title={(count) => <SectionTitle title="Bucket Tags" count={count} />}
        addLabel="Add Tag"
        most={MAX_TAGS_PER_BUCKET}
        reading={reading}
        draft={draft}
        onDraft={setDraft}
        saving={saving}
        nothing={
          <NoSetting icon={Tags}>No bucket tags. Add tags for cost allocation and organization.</NoSetting>
        }
      />
      {draft && (
        <div className="mt-1 flex gap-2">
          <Button ref={saveButton} type="submit" loading={saving.isPending} loadingText="Saving...">
            Save Tags
          </Button>
          <Button variant="outline" disabled={saving.isPending} onClick={discard}>
            Cancel
          </Button>
        </div>
      )}
    </form>
  );
}
