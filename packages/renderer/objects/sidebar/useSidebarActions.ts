import { useEffect, useEffectEvent } from 'react';
import { subscribeWindowEvent, tellNotHereYet } from '../../window/index.ts';

/** The actions that are still to be built. */
const awaited: Record<string, string> = {
  'create-bucket': 'Creating buckets',
  'toggle-all-accounts': 'The All Accounts view',
  'bucket-properties': 'Bucket properties',
  'cost-estimate': 'The cost estimate',
  'execute-code': 'Code for buckets',
  'access-control': 'Access control',
  'storage-class': 'Changing storage classes',
  'multipart-uploads': 'The list of multipart uploads',
  'empty-bucket': 'Emptying buckets',
  'delete-bucket': 'Deleting buckets',
};

/** Does what the command palette asks of the sidebar. */
export function useSidebarActions(refresh: () => void): void {
  const run = useEffectEvent((action: string) => {
    if (action === 'refresh-buckets') refresh();
    else if (Object.hasOwn(awaited, action)) tellNotHereYet(awaited[action]!);
  });
  useEffect(() => subscribeWindowEvent('mirelo:sidebar-action', ({ action }) => run(action)), []);
}
