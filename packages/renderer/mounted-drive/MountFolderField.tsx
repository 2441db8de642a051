/*
 * Lets the user type a path or pick a folder in a dialog. Both ways end in onChange, and the
 * parent holds the value.
 */
import { Button, Input } from '../ui/index.ts';

interface Props {
  /** The accessible name. */
  name: string;
  value: string;
  onChange: (path: string) => void;
  onFailure: (reason: string) => void;
}

/** The folder of this computer where a drive is to appear. */
export function MountFolderField({ name, value, onChange, onFailure }: Props) {
  // A failed dialog reports its reason, or a general one if that is empty. A canceled one is no
  // failure and leaves the path as it was.
  const choose = async () => {
    const reply = await api.virtualDriveChooseMount();
    if (!reply.success) onFailure(reply.error || 'Could not choose mount directory');
    else if (!reply.canceled) onChange(reply.path);
  };
  return (
    <div className="flex gap-2">
      <Input
        className="flex-1"
        placeholder="Choose an empty local directory"
        aria-label={name}
        autoComplete="off"
        spellCheck={false}
        value={value}
        onChange={({ target }) => onChange(target.value)}
      />
      <Button variant="outline" onClick={() => void choose()}>
        Choose
      </Button>
    </div>
  );
}
