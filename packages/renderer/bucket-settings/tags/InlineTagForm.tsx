/*
 * Renders the rows of a draft with the buttons to add, cancel and save. It holds no edits itself:
 * each change goes up as a new draft, and comes back as a prop. Saving, its faults and its pending
 * state come from the parent too, which closes the form through `onDone`.
 */
import { MAX_TAGS_PER_OBJECT, type Tag } from '@corvane/bridge/bucket-settings/tags.ts';
import { Plus } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { Button, closeByEscape, FieldHint } from '../../ui/index.ts';
import { PairRows } from '../PairRows.tsx';
import type { TagDraft, TagSaving } from './useSaveTags.ts';

interface Props {
  draft: TagDraft;
  saving: TagSaving;
  onDraft: (draft: TagDraft) => void;
  onDone: () => void;
}

/** The fields for an object's tags in the Inspector. The first one gets the focus. */
export function InlineTagForm({ draft, saving, onDraft, onDone }: Props) {
  const { save, isPending, problem, faults, clearProblem } = saving;
  const addButton = useRef<HTMLButtonElement>(null);
  const form = useRef<HTMLFormElement>(null);
  // Runs once, after the first render, when the form's ref is set. Running it on later changes
  // would pull the focus back to the first field while the user types.
  useEffect(() => form.current!.querySelector('input')?.focus(), []);
  const { rows } = draft;
  // Replaces the rows but keeps `seen`, so a save is still compared with the tags that editing
  // began from. An earlier problem is cleared, since it was about the rows before this change.
  const change = (rows: readonly Tag[]) => {
    clearProblem();
    onDraft({ ...draft, rows });
  };
  return (
    <form
      ref={form}
      aria-label="Edit object tags"
      className="flex flex-col gap-2"
      onSubmit={(event) => {
        event.preventDefault();
        // `onDone` is handed over and not called here, so the form stays open with its rows when a
        // save fails.
        void save(draft, onDone);
      }}
      onKeyDown={closeByEscape(() => !isPending && onDone())}
    >
      <PairRows
        name="Tag"
        rows={rows}
        onChange={change}
        onEmptied={() => addButton.current?.focus()}
        isFixed={isPending}
        faults={faults}
      />
      {problem && <FieldHint variant="error">{problem}</FieldHint>}
      <div className="flex flex-wrap items-center gap-1.5">
        <Button
          ref={addButton}
          variant="ghost"
          size="sm"
          className="-ml-1 px-1"
          disabled={rows.length >= MAX_TAGS_PER_OBJECT || isPending}
          onClick={() => change([...rows, { key: '', value: '' }])}
        >
          <Plus aria-hidden />
          Add tag
        </Button>
        <div className="ml-auto flex gap-1.5">
          <Button variant="outline" size="sm" disabled={isPending} onClick={onDone}>
            Cancel
          </Button>
          <Button type="submit" size="sm" loading={isPending}>
            Save tags
          </Button>
        </div>
      </div>
    </form>
  );
}
