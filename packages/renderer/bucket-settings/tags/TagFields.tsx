import type { Tag } from '@corvane/bridge/bucket-settings/tags.ts';
import { Plus } from 'lucide-react';
import { type ReactNode, useRef } from 'react';
import { Button, InlineNotice } from '../../ui/index.ts';
import { carryOverPairs } from '../carryOverPairs.ts';
import { PairRows } from '../PairRows.tsx';
import { type ReadOnce, RereadFailure } from '../ReadFailure.tsx';
import type { TagDraft, TagSaving } from './useSaveTags.ts';

interface Props {
  /** Of that many rows. */
  title: (count: number) => string;
  addLabel: string;
  most: number;
  reading: ReadOnce<readonly Tag[]>;
  draft: TagDraft | undefined;
  onDraft: (draft: TagDraft | undefined) => void;
  saving: TagSaving;
  /** Shown without any rows. */
  nothing: ReactNode;
}

/** The fields for a set of tags under their heading, and what is wrong with them. */
export function TagFields({ title, addLabel, most, reading, draft, onDraft, saving, nothing }: Props) {
  const { isPending, isReadOnly, problem, faults, clearProblem } = saving;
  const addButton = useRef<HTMLButtonElement>(null);
  const tags = reading.data;
  const { seen, rows } = draft ?? { seen: tags, rows: tags };
  const change = (rows: Tag[]) => {
    clearProblem();
    onDraft(areAlike(rows, seen) ? undefined : { seen, rows });
  };
  return (
    <>
      {isReadOnly && (
        <InlineNotice variant="warning" title="Read-only profile: tag editing is disabled.">
          Allow changes above the list of objects to edit tags.
        </InlineNotice>
      )}
      <RereadFailure what="tags" reading={reading} />
      {!isPending && !areAlike(seen, tags) && (
        <InlineNotice title="The tags have changed since you began">
          Saving changes only what you have changed. All else stays as it is now.
          <Button
            variant="outline"
            size="sm"
            className="mt-2 flex text-ink"
            onClick={() => onDraft({ seen: tags, rows: carryOverPairs(rows, seen, tags) })}
          >
            Show the new tags
          </Button>
        </InlineNotice>
      )}
      <div className="flex items-center justify-between">
        <h3 className="font-medium">{title(rows.length)}</h3>
        <Button
          ref={addButton}
          variant="outline"
          size="sm"
          disabled={rows.length >= most || isPending || isReadOnly}
          onClick={() => change([...rows, { key: '', value: '' }])}
        >
          <Plus aria-hidden />
          {addLabel}
        </Button>
      </div>
      {rows.length ? (
        <PairRows
          name="Tag"
          rows={rows}
          faults={faults}
          onChange={change}
          onEmptied={() => addButton.current?.focus()}
          isFixed={isPending || isReadOnly}
        />
      ) : (
        nothing
      )}
      {problem && <InlineNotice variant="danger">{problem}</InlineNotice>}
    </>
  );
}

const areAlike = (some: readonly Tag[], others: readonly Tag[]) =>
  JSON.stringify(some) === JSON.stringify(others);
