import { isActiveJobState } from '@corvane/bridge/cross-profile/jobState.ts';
import { seekItem } from '../../window/index.ts';
import type { CheckedTransfer } from './useStartTransfer.ts';

/** Has the object list show a single object that is being moved, once it has arrived. */
export function seekMoved({ request, result: { firstKey } }: CheckedTransfer, jobId: string): void {
  const { operation, keys, destination, options } = request;
  // Where both are kept, the object that has this name is the other one.
  const isKnown = firstKey && options?.conflictPolicy !== 'keep-both';
  if (operation !== 'move' || keys?.length !== 1 || !isKnown) return;
  const end = api.onCrossProfileTransferProgress(({ id, status }) => {
    if (id !== jobId || isActiveJobState(status)) return;
    end();
    if (status === 'completed')
      seekItem({ bucketName: destination.bucket, key: firstKey, isAskedFor: false });
  });
}
