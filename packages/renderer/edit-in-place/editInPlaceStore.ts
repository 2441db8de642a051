import type { EditSession } from '@corvane/bridge/edit-in-place/editSession.ts';
import { createStore } from 'zustand';

/** The objects that are open in the user's own programs. */
export const editInPlaceStore = createStore<{ sessions: EditSession[] }>()(() => ({ sessions: [] }));
