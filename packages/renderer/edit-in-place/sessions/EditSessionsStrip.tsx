import { useId } from 'react';
import { useStore } from 'zustand';
import { formatCount } from '../../text/formatNumbers.ts';
import { editInPlaceStore } from '../editInPlaceStore.ts';
import { EditSessionRow } from './EditSessionRow.tsx';

/** The objects that are open in the user's own programs, for the list of transfers. Nothing while there are none. */
export function EditSessionsStrip() {
  const sessions = useStore(editInPlaceStore, (state) => state.sessions);
  const id = useId();
  if (sessions.length === 0) return null;
  return (
    <section aria-label="Open edit sessions" className="mx-5 mb-3 rounded-md border border-line">
      <h3 id={id} className="border-line border-b px-3 py-2 font-medium text-xs">
        Editing in local apps · {formatCount(sessions.length)}
      </h3>
      <ul aria-labelledby={id} className="max-h-[35dvh] divide-y divide-line overflow-y-auto">
        {sessions.map((session) => (
          <EditSessionRow key={session.id} session={session} />
        ))}
      </ul>
    </section>
  );
}
