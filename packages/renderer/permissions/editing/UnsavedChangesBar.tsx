import { useStore } from 'zustand';
import { Button } from '../../ui/index.ts';
import { accessEditsStore } from '../../window/index.ts';

interface Props {
  /** What was changed, as in "ACL". */
  label: string;
  onDiscard: () => void;
}

/** Tells that what is edited is not saved yet, with the way back to what the bucket has. */
export function UnsavedChangesBar({ label, onDiscard }: Props) {
  const isSaving = useStore(accessEditsStore, ({ saving }) => saving.length > 0);
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-1 text-sm">
      <p role="status" className="font-medium text-warning">
        Unsaved {label} changes
      </p>
      <Button variant="link" disabled={isSaving} onClick={onDiscard}>
        Discard changes
      </Button>
    </div>
  );
}
