import { type ReactNode, useEffect, useEffectEvent } from 'react';
import { subscribeWindowEvent, type WindowEvents } from '../../window/index.ts';
import { useTools } from '../tools/useTools.tsx';

/** Does what is asked of the sidebar: refreshes its list, or opens a tool for a bucket. Answers the tool's dialog. */
export function useSidebarActions(refresh: () => void): ReactNode {
  const { openTool, dialog } = useTools({
    offers: ({ on }) => on === 'bucket',
    subjectFor: (_, given) => ({ bucketName: '', currentPath: '', items: [], ...given }),
  });
  const run = useEffectEvent(({ action, bucket, tab }: WindowEvents['mirelo:sidebar-action']) => {
    if (action === 'refresh-buckets') refresh();
    else openTool(action, { bucketName: bucket, tab });
  });
  useEffect(() => subscribeWindowEvent('mirelo:sidebar-action', run), []);
  return dialog;
}
