import { Button } from '../../ui/index.ts';

interface Props {
  /** What was changed, as in "ACL". */
  label: string;
  onDiscard: () => void;
}

/** Tells that what is edited is not saved yet, with the way back to what the bucket has. */
export function UnsavedChangesBar({ label, onDiscard }: Props) {
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-1 text-sm">
      <p role="status" className="font-medium text-warning">
        Unsaved {label} changes
      </p>
      <Button variant="link" onClick={onDiscard}>
        Discard changes
      </Button>
    </div>
  );
}
