/*
 * Shows the bar above the conflict list, with a box that ticks all shown conflicts and a button
 * for each bulk choice. The ticks belong to the parent: this component gets them as `selected` and
 * changes them through `onSelect`. A choice first passes the question about deletions, then
 * resolves the selected conflicts, and at last unticks them.
 */
import type { ConflictChoice, SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import { useState } from 'react';
import { Alert, Button, Checkbox, Label } from '../../ui/index.ts';
import { useSyncChange } from '../useSyncChange.ts';
import { askBeforeDeleting } from './askBeforeDeleting.ts';
import { resolveTogether } from './resolveTogether.ts';

interface Props {
  shown: readonly SyncConflict[];
  selected: readonly SyncConflict[];
  /** Nothing can be decided now. */
  isOff: boolean;
  onSelect: (conflicts: readonly SyncConflict[], isSelected: boolean) => void;
}

/**
 * The keys are the choices sent on, and their order is the order of the buttons.
 */
const bulkChoices = { remote: 'Bulk keep S3', local: 'Bulk keep local', both: 'Bulk keep both' } as const;

/** Decides the selected conflicts alike. */
export function SelectedConflicts({ shown, selected, isOff, onSelect }: Props) {
  const { run, isPending, problem } = useSyncChange();
  // Tells which button shows the spinner, as `isPending` alone would put it on all three.
  const [chosen, setChosen] = useState<ConflictChoice>();
  const decide = async (choice: ConflictChoice) => {
    // Asks before `run`, so declining leaves neither a pending state nor a problem behind.
    if (!(await askBeforeDeleting(selected, choice))) return;
    setChosen(choice);
    const resolve = async () => {
      const reply = await resolveTogether(selected, choice);
      // Skipped when `resolveTogether` throws, so that the ticks stay and the user can try again
      // with the same files.
      onSelect(selected, false);
      return reply;
    };
    await run(resolve, 'Not all conflicts were resolved');
  };
  // With 10 shown, the box is checked at 10 selected, indeterminate at 3 and unchecked at 0.
  return (
    <div className="grid gap-2 border-line border-b px-3 py-2">
      <div className="flex flex-wrap items-center gap-1.5">
        <Label className="gap-2.5 font-normal text-muted text-xs">
          <Checkbox
            checked={selected.length === shown.length || (selected.length > 0 && 'indeterminate')}
            disabled={isOff || isPending}
            onCheckedChange={(state) => onSelect(shown, state === true)}
          />
          Select all
        </Label>
        <span className="mr-auto text-muted text-xs">
          {selected.length > 0 && `· ${selected.length} selected`}
        </span>
        {Object.entries(bulkChoices).map(([choice, label]) => (
          <Button
            key={choice}
            variant="outline"
            size="sm"
            disabled={selected.length === 0 || isOff || isPending}
            loading={isPending && chosen === choice}
            onClick={() => decide(choice as ConflictChoice)}
          >
            {label}
          </Button>
        ))}
      </div>
      {problem && (
        <Alert variant="destructive" title={problem.title} className="whitespace-pre-line">
          {problem.message}
        </Alert>
      )}
    </div>
  );
}
