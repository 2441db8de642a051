import type { PrefixMovePlan } from '@corvane/bridge/objects/folderMovePlan.ts';
import { useChange } from '../../requests/index.ts';

/** Starts a move in the background. Its plan, which the user has accepted, names the costs and permissions. */
export function useStartMove() {
  return useChange({
    request: ({ id, bucketName }: PrefixMovePlan) =>
      api.prefixMoveStart({ planId: id, confirm: true, bucketName }),
    reason: 'The move could not start.',
  });
}
