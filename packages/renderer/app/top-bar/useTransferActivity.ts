import { onlyKinds } from '@corvane/bridge/connections/leftWork.ts';
import { useStore } from 'zustand';
import { leftWorkStore } from '../../connections/index.ts';
import { useEditSessionSummary } from '../../edit-in-place/index.ts';
import { transfersPanelStore } from '../../transfers/index.ts';

/** What the bar tells of transfers and of objects open for editing. */
export interface TransferActivity {
  /** Transfers that run. */
  active: number;
  /** What is paused or wants the user. */
  attention: number;
  /** Whether anything is going on at all. */
  isAny: boolean;
  /** Nothing runs any more, but something still wants the user. */
  isStuck: boolean;
}

/** Counts what is going on, for the bar's button and its menu alike. */
export function useTransferActivity(): TransferActivity {
  const { active, attention: failed, paused } = useStore(transfersPanelStore, (state) => state.summary);
  const edits = useEditSessionSummary();
  const left = useStore(leftWorkStore, ({ works }) =>
    onlyKinds(works, ['uploads', 'folderMoves'])
      .flatMap(({ counts }) => Object.values(counts))
      .reduce((sum, count) => sum + count, 0),
  );
  // What waits in other accounts is among what is paused, but for uploads that had no turn before the last start.
  const attention = failed + Math.max(paused, left) + edits.attention;
  return {
    active,
    attention,
    isAny: active + attention + edits.active > 0,
    isStuck: active === 0 && attention > 0,
  };
}
