import type { Tag, TagEdits } from '@corvane/bridge/bucket-settings/tags.ts';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { useState } from 'react';
import { describeFailure } from '../../describeFailure.ts';
import { messageOf } from '../../messageOf.ts';
import { ReviewDeclined, useSingleFlight } from '../../requests/index.ts';
import { useToast } from '../../ui/index.ts';
import { useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { useDeleteObjectTagging, usePutObjectTagging } from './useObjectTagging.ts';
import { nonEmptyTagRows, validateObjectTags } from './validateObjectTags.ts';

/** What the user has made of the tags that were read, and not saved yet. */
export interface TagDraft {
  seen: readonly Tag[];
  rows: readonly Tag[];
}

/** Saves an object's tags as the user has changed them, and says why they are not saved. */
export function useSaveObjectTags(object: ObjectAddress) {
  const { push } = useToast();
  const isReadOnly = useReadOnlyProfileGuard();
  const put = usePutObjectTagging();
  const remove = useDeleteObjectTagging();
  const [problem, setProblem] = useState('');

  const { run: save, isPending } = useSingleFlight(async ({ seen, rows }: TagDraft, onSaved: () => void) => {
    const tags = nonEmptyTagRows(rows);
    const fault = isReadOnly ? 'This profile is read-only; tags were not changed.' : validateObjectTags(tags);
    setProblem(fault ?? '');
    if (fault) return;
    if (isSame({ seen, tags })) return onSaved();
    try {
      if (tags.length) await put({ ...object, seen, tags });
      else await remove({ ...object, seen });
      push({ variant: 'success', title: 'Tags saved', message: describeSaved(tags.length) });
      onSaved();
    } catch (error) {
      setProblem(messageOf(error, 'S3 rejected the tag update.'));
      // The user may be with another object by now.
      if (!(error instanceof ReviewDeclined)) {
        const message = describeFailure('change the tags of', object.key, error);
        push({ variant: 'error', title: 'Tags not saved', message });
      }
    }
  });
  return { save, isPending, problem, clearProblem: () => setProblem('') };
}

function isSame({ seen, tags }: TagEdits): boolean {
  return (
    seen.length === tags.length &&
    tags.every(({ key, value }, index) => key === seen[index]!.key && value === seen[index]!.value)
  );
}

function describeSaved(count: number): string {
  if (!count) return 'All tags removed.';
  return count === 1 ? '1 tag saved.' : `${count} tags saved.`;
}
