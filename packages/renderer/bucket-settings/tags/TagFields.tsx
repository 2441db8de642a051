/*
 * Draws the editable tags of one reading together with the notices that belong to them. The rows
 * come from the draft if there is one and otherwise straight from the reading. Each edit goes up
 * through `onDraft`, so the caller owns the draft and this component keeps no state. A draft
 * carries the tags it began from, which shows when a later reading differs from them.
 */
import { carryOverPairs } from '@corvane/bridge/bucket-settings/pairs.ts';
import type { Tag } from '@corvane/bridge/bucket-settings/tags.ts';
import type { ReactNode } from 'react';
import { InlineNotice, NoticeButton } from '../../ui/index.ts';
import { ReadOnlyReason } from '../../workbench/index.ts';
import { PairFields } from '../PairFields.tsx';
import { type LastReading, RereadFailure } from '../ReadFailure.tsx';
import type { TagDraft, TagSaving } from './useSaveTags.ts';

interface Props {
  /** Of that many rows. */
  title: (count: number) => ReactNode;
  addLabel: string;
  most: number;
  reading: LastReading<readonly Tag[]>;
  draft: TagDraft | undefined;
  onDraft: (draft: TagDraft | undefined) => void;
  saving: TagSaving;
  /** Shown without any rows. */
  nothing: ReactNode;
}

/** The fields for a set of tags under their heading, and what is wrong with them. */
export function TagFields({ title, addLabel, most, reading, draft, onDraft, saving, nothing }: Props) {
  const { isPending, isReadOnly, problem, faults, clearProblem } = saving;
  const tags = reading.data;
  // `seen` is the reading that the edits started from, and `rows` is what the fields show now.
  // Without a draft both are the latest reading.
  const { seen, rows } = draft ?? { seen: tags, rows: tags };
  const change = (rows: Tag[]) => {
    clearProblem();
    // Going back to the starting tags drops the draft: typing "x" after a value and deleting it
    // again leaves nothing to save.
    onDraft(areAlike(rows, seen) ? undefined : { seen, rows });
  };
  return (
    <>
      {isReadOnly && <ReadOnlyReason what="tag editing" />}
      <RereadFailure what="tags" reading={reading} />
      {!isPending && !areAlike(seen, tags) && (
        <InlineNotice title="The tags have changed since you began">
          Saving changes only what you have changed. All else stays as it is now.
          <NoticeButton onClick={() => onDraft({ seen: tags, rows: carryOverPairs(rows, seen, tags) })}>
            Show the new tags
          </NoticeButton>
        </InlineNotice>
      )}
      <PairFields
        title={title(rows.length)}
        addLabel={addLabel}
        most={most}
        nothing={nothing}
        name="Tag"
        rows={rows}
        faults={faults}
        onChange={change}
        isFixed={isPending || isReadOnly}
      />
      {problem && <InlineNotice variant="danger">{problem}</InlineNotice>}
    </>
  );
}

/**
 * Compares by content and order, so the same two tags the other way round count as a change.
 */
const areAlike = (some: readonly Tag[], others: readonly Tag[]) =>
  JSON.stringify(some) === JSON.stringify(others);
