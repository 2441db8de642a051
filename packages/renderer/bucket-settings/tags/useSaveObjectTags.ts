import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { describeFailure } from '../../answers/describeFailure.ts';
import type { ToastRequest } from '../../ui/index.ts';
import { useDeleteObjectTagging, usePutObjectTagging } from './useObjectTagging.ts';
import { useSaveTags } from './useSaveTags.ts';
import { validateObjectTags } from './validateObjectTags.ts';

interface Words {
  /** Told when so many tags are saved. */
  saved: (count: number) => ToastRequest;
  /** Heads the notice of a failure. */
  failed: (error: unknown) => string;
}

/** Saves an object's tags as the user has changed them. */
export function useSaveObjectTags(object: ObjectAddress, { saved, failed }: Words) {
  const put = usePutObjectTagging();
  const remove = useDeleteObjectTagging();
  return useSaveTags({
    validate: validateObjectTags,
    async send({ seen, tags }) {
      if (tags.length) await put({ ...object, seen, tags });
      else await remove({ ...object, seen });
      return saved(tags.length);
    },
    describeFailure: (error) => ({
      title: failed(error),
      message: describeFailure('change the tags of', object.key, error),
    }),
  });
}
