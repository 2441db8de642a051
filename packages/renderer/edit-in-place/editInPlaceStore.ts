import type { EditSession } from '@corvane/bridge/edit-in-place/editSession.ts';
import type { EditEvent } from '@corvane/bridge/edit-in-place/requests.ts';
import { createStore } from 'zustand';

interface EditInPlaceState {
  /** The objects that are open in the user's own programs, in the order in which they were opened. */
  sessions: readonly EditSession[];
  /** The sessions whose conflict the user is asked to settle now, one after the other. */
  askedConflicts: readonly string[];
}

/** What the window knows of objects that are edited in the user's own programs. */
export const editInPlaceStore = createStore<EditInPlaceState>()(() => ({ sessions: [], askedConflicts: [] }));

/** Reads which are open. Their events tell the rest. */
export async function readEditSessions(): Promise<void> {
  const { sessions } = await api.editInPlaceList();
  const inConflict = sessions.filter(({ status }) => status === 'conflict');
  editInPlaceStore.setState({ sessions, askedConflicts: inConflict.map(({ id }) => id) });
}

/** Shows what has happened to a session. */
export function applyEditEvent({ type, session }: EditEvent): void {
  editInPlaceStore.setState(({ sessions, askedConflicts }) => {
    const at = sessions.findIndex(({ id }) => id === session.id);
    const known = at < 0 ? [...sessions, session] : sessions.with(at, session);
    const otherConflicts = askedConflicts.filter((id) => id !== session.id);
    if (type === 'stopped')
      return { sessions: known.filter(({ id }) => id !== session.id), askedConflicts: otherConflicts };
    if (session.status !== 'conflict') return { sessions: known, askedConflicts: otherConflicts };
    // A new one waits: whoever is about to answer for one file must not suddenly answer for another.
    const isNew = type === 'conflict' && !askedConflicts.includes(session.id);
    return { sessions: known, askedConflicts: isNew ? [...askedConflicts, session.id] : askedConflicts };
  });
}

/** Asks what is to become of a session's conflict. */
export function askAboutConflict(sessionId: string): void {
  editInPlaceStore.setState(({ askedConflicts }) => ({
    askedConflicts: [sessionId, ...askedConflicts.filter((id) => id !== sessionId)],
  }));
}

/** Leaves a conflict for later. */
export function putOffConflict(sessionId: string): void {
  editInPlaceStore.setState(({ askedConflicts }) => ({
    askedConflicts: askedConflicts.filter((id) => id !== sessionId),
  }));
}
