import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { useState } from 'react';
import { useConnectionKey } from '../connections/index.ts';

/** Of each dialog, the edits of one object. */
const kept = new Map<string, { object: string; edits: unknown }>();

/**
 * What the user has changed in an object's dialog and not saved. It is there again when the dialog is closed and opened
 * anew for the same object on the same connection, until another object is changed in it.
 */
export function useKeptEdits<Edits>(
  dialog: string,
  { bucketName, key }: ObjectAddress,
): [edits: Edits | undefined, setEdits: (edits: Edits | undefined) => void] {
  const { connection } = useConnectionKey();
  const [object] = useState(() => JSON.stringify([connection, bucketName, key]));
  const keptOnes = () => {
    const last = kept.get(dialog);
    return last?.object === object ? (last.edits as Edits) : undefined;
  };
  const [edits, setEdits] = useState(keptOnes);
  return [
    edits,
    (next) => {
      setEdits(next);
      if (next !== undefined) kept.set(dialog, { object, edits: next });
      // A save may end when another object is changed already.
      else if (keptOnes() !== undefined) kept.delete(dialog);
    },
  ];
}
