import type { Tag, TagEdits } from '@corvane/bridge/bucket-settings/tags.ts';
import { useState } from 'react';
import { explainFailure } from '../../failures/index.ts';
import { ReviewDeclined, useSingleFlight } from '../../requests/index.ts';
import { type ToastRequest, useToast } from '../../ui/index.ts';
import { useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { nonEmptyTagRows, placeFault } from './validateObjectTags.ts';

/** What the user has made of the tags that were read, and not saved yet. */
export interface TagDraft {
  seen: readonly Tag[];
  rows: readonly Tag[];
}

interface Saving {
  /** Names the first fault. */
  validate: (tags: readonly Tag[]) => string | undefined;
  /** Answers what the user is told of it. */
  send: (edits: TagEdits) => Promise<ToastRequest>;
  describeFailure: (error: unknown) => ToastRequest;
}

/** Saves tags as the user has changed them, and says why they are not saved. */
export function useSaveTags({ validate, send, describeFailure }: Saving) {
  const { push } = useToast();
  const isReadOnly = useReadOnlyProfileGuard();
  const [problem, setProblem] = useState('');
  /** What is wrong with a row, at its place. */
  const [faults, setFaults] = useState<(string | undefined)[]>([]);
  const clearProblem = () => {
    setProblem('');
    setFaults([]);
  };

  const { run: save, isPending } = useSingleFlight(async (draft: TagDraft, onSaved: () => void) => {
    clearProblem();
    if (isReadOnly) return setProblem('This profile is read-only; tags were not changed.');
    const found = placeFault(draft.rows, validate);
    if (found) return setFaults(found);
    if (!isChanged(draft)) return onSaved();
    try {
      push({ variant: 'success', ...(await send({ seen: draft.seen, tags: nonEmptyTagRows(draft.rows) })) });
      onSaved();
    } catch (error) {
      setProblem(explainFailure(error, 'S3 rejected the tag update.'));
      // The user may be somewhere else by now.
      if (!(error instanceof ReviewDeclined)) push({ variant: 'error', ...describeFailure(error) });
    }
  });
  return { save, isPending, isReadOnly, problem, faults, clearProblem };
}

export type TagSaving = ReturnType<typeof useSaveTags>;

/** Whether there is anything to save. */
export function isChanged({ seen, rows }: TagDraft): boolean {
  const tags = nonEmptyTagRows(rows);
  const isAsSeen = ({ key, value }: Tag, index: number) =>
    key === seen[index]!.key && value === seen[index]!.value;
  return tags.length !== seen.length || !tags.every(isAsSeen);
}
