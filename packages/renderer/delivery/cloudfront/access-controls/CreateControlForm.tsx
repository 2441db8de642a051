/*
 * Collects a name and an optional description and hands them to `onCreate`, along with a callback
 * that empties the fields. The form does not learn of failures itself: it just keeps its text
 * until that callback runs.
 */
import { useState } from 'react';
import { Button, TextField } from '../../../ui/index.ts';
import type { NewControl } from './useOriginAccessControls.ts';

interface Props {
  isCreating: boolean;
  /** `onDone` hears that it was created. */
  onCreate: (control: NewControl, onDone: () => void) => void;
}

/** Asks for the name of a new origin access control. What was entered stays until it is created. */
export function CreateControlForm({ isCreating, onCreate }: Props) {
  const [name, setName] = useState('');
  const [description, setDescription] = useState('');
  // Both values are trimmed here, so " web " is sent as "web". A name of spaces alone satisfies
  // `required`, but trims to nothing and keeps the button disabled.
  const submit = () =>
    onCreate({ name: name.trim(), description: description.trim() }, () => {
      setName('');
      setDescription('');
    });
  return (
    <form
      aria-labelledby="new-control"
      className="flex flex-col gap-3"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load a page.
        event.preventDefault();
        submit();
      }}
    >
      <div>
        <h3 id="new-control" className="font-medium">
          Create S3 Origin Access Control
        </h3>
        <p className="text-muted text-xs">
          Signs all origin requests with SigV4. Creating an OAC does not attach it to a distribution or change
          a bucket policy.
        </p>
      </div>
      <fieldset disabled={isCreating} className="grid items-start gap-4 sm:grid-cols-2">
        <TextField label="OAC name" required maxLength={64} value={name} onChange={setName} />
        <TextField label="Description (optional)" value={description} onChange={setDescription} />
      </fieldset>
      <Button type="submit" className="self-start" disabled={!name.trim()} loading={isCreating}>
        Create OAC
      </Button>
    </form>
  );
}
