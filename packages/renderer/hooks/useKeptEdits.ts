import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { useState } from 'react';
import { useConnectionKey } from '../connections/index.ts';

/** What has not been saved, by dialog and object. */
const kept = new Map<string, unknown>();

/**
 * What the user has changed in a dialog and not saved. It is there again when the dialog is closed and opened anew on the
 * same connection, and for the same object if it is an object's.
 */
export function useKeptEdits<Edits>(
  dialog: string,
  { bucketName, key }: Partial<ObjectAddress> = {},
): [edits: Edits | undefined, setEdits: (edits: Edits | undefined) => void] {
  const { connection } = useConnectionKey();
  const [id] = useState(() => JSON.stringify([dialog, connection, bucketName, key]));
  const [edits, setEdits] = useState(() => kept.get(id) as Edits | undefined);
  return [
    edits,
    (next) => {
      setEdits(next);
      if (next === undefined) kept.delete(id);
      else kept.set(id, next);
    },
  ];
}
