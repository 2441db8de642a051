import type { Tag } from '@corvane/bridge/bucket-settings/tags.ts';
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

/** Why tags are not saved. */
interface Problem {
  message: string;
  /** The first row that has a fault. */
  row?: number;
}

/** Saves an object's tags as the user has changed them, and says why they are not saved. */
export function useSaveObjectTags(object: ObjectAddress) {
  const { push } = useToast();
  const isReadOnly = useReadOnlyProfileGuard();
  const put = usePutObjectTagging();
  const remove = useDeleteObjectTagging();
  const [problem, setProblem] = useState<Problem>();

  const { run: save, isPending } = useSingleFlight(async (draft: TagDraft, onSaved: () => void) => {
    const { seen, rows } = draft;
    const found = isReadOnly
      ? { message: 'This profile is read-only; tags were not changed.' }
      : findProblem(rows);
    setProblem(found);
    if (found) return;
    if (!isChanged(draft)) return onSaved();
    const tags = nonEmptyTagRows(rows);
    try {
      if (tags.length) await put({ ...object, seen, tags });
      else await remove({ ...object, seen });
      push({ variant: 'success', title: 'Tags saved', message: describeSaved(tags.length) });
      onSaved();
    } catch (error) {
      setProblem({ message: messageOf(error, 'S3 rejected the tag update.') });
      if (error instanceof ReviewDeclined) return;
      // The user may be with another object by now.
      const message = describeFailure('change the tags of', object.key, error);
      push({ variant: 'error', title: 'Tags not saved', message });
    }
  });
  return { save, isPending, problem, clearProblem: () => setProblem(undefined) };
}

/** Whether there is anything to save. */
export function isChanged({ seen, rows }: TagDraft): boolean {
  const tags = nonEmptyTagRows(rows);
  const isAsSeen = ({ key, value }: Tag, index: number) =>
    key === seen[index]!.key && value === seen[index]!.value;
  return tags.length !== seen.length || !tags.every(isAsSeen);
}

function findProblem(rows: readonly Tag[]): Problem | undefined {
  const faultOf = (some: readonly Tag[]) => validateObjectTags(nonEmptyTagRows(some));
  const message = faultOf(rows);
  return message
    ? { message, row: rows.findIndex((_, index) => faultOf(rows.slice(0, index + 1))) }
    : undefined;
}

function describeSaved(count: number): string {
  if (!count) return 'All tags removed.';
  return count === 1 ? '1 tag saved.' : `${count} tags saved.`;
}
