import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import { editInPlaceStore } from './editInPlaceStore.ts';
import { isPausedWithChanges } from './sessions/describeSession.ts';

/** How many objects open for editing want the user's attention, and how many are on their way. */
export function useEditSessionSummary(): { attention: number; active: number } {
  return useStore(
    editInPlaceStore,
    useShallow(({ sessions }) => ({
      attention: sessions.filter(
        (session) =>
          session.status === 'conflict' || session.status === 'error' || isPausedWithChanges(session),
      ).length,
      active: sessions.filter(({ status }) => status === 'downloading' || status === 'uploading').length,
    })),
  );
}
