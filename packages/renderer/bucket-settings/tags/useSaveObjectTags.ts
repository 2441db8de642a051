import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { describeFailure } from '../../describeFailure.ts';
import { useDeleteObjectTagging, usePutObjectTagging } from './useObjectTagging.ts';
import { useSaveTags } from './useSaveTags.ts';
import { validateObjectTags } from './validateObjectTags.ts';

/** Saves an object's tags as the user has changed them. */
export function useSaveObjectTags(object: ObjectAddress) {
  const put = usePutObjectTagging();
  const remove = useDeleteObjectTagging();
  return useSaveTags({
    validate: validateObjectTags,
    async send({ seen, tags }) {
      if (tags.length) await put({ ...object, seen, tags });
      else await remove({ ...object, seen });
      return { title: 'Tags saved', message: describeSaved(tags.length) };
    },
    describeFailure: (error) => ({
      title: 'Tags not saved',
      message: describeFailure('change the tags of', object.key, error),
    }),
  });
}

function describeSaved(count: number): string {
  if (!count) return 'All tags removed.';
  return count === 1 ? '1 tag saved.' : `${count} tags saved.`;
}
