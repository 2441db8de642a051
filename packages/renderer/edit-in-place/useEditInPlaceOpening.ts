import { useStore } from 'zustand';
import { editInPlaceStore } from './editInPlaceStore.ts';

/** Whether this object is on its way to the user's own program. */
export function useEditInPlaceOpening(key: string): boolean {
  return useStore(editInPlaceStore, ({ sessions }) =>
    sessions.some((session) => session.key === key && session.status === 'downloading'),
  );
}
