import { answerOf } from '../answers/answerOf.ts';
import { messageOf } from '../answers/messageOf.ts';
import { connectionKey } from '../connections/index.ts';
import { useToast } from '../ui/index.ts';
import { showFolder } from '../window/index.ts';
import type { PaneLocation } from './paneState.ts';

/** Opens a folder of this computer in its file manager, or in Browse that of a bucket, which this connection reaches. */
export function useOpenPlace() {
  const { push } = useToast();
  return async ({ kind, localPath, bucket, prefix }: PaneLocation, connection = connectionKey()) => {
    if (kind === 's3') return showFolder({ bucket, prefix, reachedBy: { connection } });
    try {
      await answerOf(api.tier4OpenLocalFolder({ folderPath: localPath }));
    } catch (error) {
      push({ variant: 'error', title: 'Could not open the folder', message: messageOf(error, '') });
    }
  };
}
