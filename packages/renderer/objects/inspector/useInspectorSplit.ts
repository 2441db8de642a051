import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import { inspectorStore } from '../../window/index.ts';
import { useIsPolicyAlone } from './useIsPolicyAlone.ts';

/** The object list's share of the width beside the Inspector. The policy with all that is known beside it has its own. */
export function useInspectorSplit(): [listRatio: number, setListRatio: (ratio: number) => void] {
  const isPolicyAlone = useIsPolicyAlone();
  return useStore(
    inspectorStore,
    useShallow((state) =>
      isPolicyAlone
        ? [state.policySplitRatio, state.setPolicySplitRatio]
        : [state.splitRatio, state.setSplitRatio],
    ),
  );
}
