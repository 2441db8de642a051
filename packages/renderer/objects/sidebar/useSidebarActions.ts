import { type ReactNode, useEffect, useEffectEvent } from 'react';
import { subscribeWindowEvent, type WindowEvents } from '../../window/index.ts';
import { useTools } from '../tools/useTools.tsx';

/** Does what is asked of the sidebar: one of its own actions, or a tool for a bucket. Answers the tool's dialog. */
export function useSidebarActions(actions: Record<string, () => void>): ReactNode {
  const { openTool, dialog } = useTools({
    offers: ({ on }) => on === 'bucket',
    subjectFor: (_, given) => ({ bucketName: '', currentPath: '', items: [], ...given }),
  });
  const run = useEffectEvent(({ action, bucket = '', tab }: WindowEvents['mirelo:sidebar-action']) => {
    const act = actions[action];
    if (act) act();
    else openTool(action, { bucketName: bucket, tab });
  });
  useEffect(() => subscribeWindowEvent('mirelo:sidebar-action', run), []);
  return dialog;
}
