import { useState } from 'react';
import { useStore } from 'zustand';
import { editInPlaceStore } from '../editInPlaceStore.ts';
import { EditConflictDialog } from './EditConflictDialog.tsx';
import { useEditEvents } from './useEditEvents.ts';

/** Follows the objects that are open for editing, and asks about conflicts wherever the user is. Mounted once. */
export function EditInPlaceEventHost() {
  useEditEvents();
  const asked = useStore(editInPlaceStore, ({ sessions, askedConflicts: [first] }) =>
    sessions.find(({ id, status, conflict }) => id === first && status === 'conflict' && conflict),
  );
  // The dialog fades with what it was about.
  const [shown, setShown] = useState(asked);
  if (asked && asked !== shown) setShown(asked);
  return shown && <EditConflictDialog key={shown.id} session={shown} isOpen={asked !== undefined} />;
}
