/*
 * Reads the tags of a vector bucket or an index by its ARN and lets the user edit them in the
 * common tags form. Both kinds take the same path, as only the resource differs.
 */
import { MAX_TAGS_PER_BUCKET } from '@corvane/bridge/bucket-settings/tags.ts';
import type { VectorResource } from '@corvane/bridge/workbench/vectors.ts';
import { ReadFailure, TagsForm } from '../../../../bucket-settings/index.ts';
import { PageState } from '../../../../ui/index.ts';
import { useSaveVectorTags, useVectorTags } from './useIndexChanges.ts';

/** The tags of a vector bucket or an index. Mount it anew for each. */
export function VectorTags({ name, resource }: { name: string; resource: VectorResource }) {
  const reading = useVectorTags(resource);
  const save = useSaveVectorTags();
  if (reading.isPending) return <PageState variant="loading" title="Loading tags..." />;
  // Covers only a first load that failed. If a later reading fails, the form stays, with the tags
  // that were read before.
  if (reading.isLoadingError)
    return <ReadFailure what="the tags" permission="s3vectors:ListTagsForResource" reading={reading} />;
  return (
    <TagsForm
      title={`Tags of ${name}`}
      nothing="No tags. Add some to find its costs again, or to give access by them."
      most={MAX_TAGS_PER_BUCKET}
      reading={reading}
      send={async (edits) => {
        // The resource says whose tags they are and the edits say what changes, so the form itself
        // needs no address.
        await save({ ...resource, ...edits });
        return { title: 'Saved', message: 'Tags updated' };
      }}
    />
  );
}
