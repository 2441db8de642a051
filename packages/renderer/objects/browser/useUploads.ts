/*
 * Starts uploads into the shown folder from two sources, the file or folder picker and a drop.
 * Both are turned away with a toast while a read-only refusal is present, and both end in start,
 * which marks the bucket as busy, hands the request over and tells failures. Dropped items are
 * extracted first, and those that cannot be used are reported by name.
 */
import type { UploadSelection } from '@corvane/bridge/transfers/uploads.ts';
import { useState } from 'react';
import { messageOf } from '../../answers/messageOf.ts';
import { useSteady } from '../../hooks/useSteady.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import {
  extractDropItems,
  holdsFolder,
  type UploadRequest,
  UploadStartError,
  useStartUploads,
} from '../../transfers/index.ts';
import { useToast } from '../../ui/index.ts';
import { useReadOnlyRefusal } from '../../workbench/index.ts';
import { describeUploadFailure } from './describeUploadFailure.ts';

export type Uploads = ReturnType<typeof useUploads>;

/** Uploads into the shown folder. The functions keep their identity. */
export function useUploads(bucketName: string, currentPath: string) {
  const { push } = useToast();
  const startUploads = useStartUploads();
  const refusal = useReadOnlyRefusal();
  /** Where uploads are being started. Another bucket is not held up by them. */
  const [startingIn, setStartingIn] = useState<string>();

  const fail = (title: string, message: string) => push({ variant: 'error', title, message });
  const start = async (chosen: Pick<UploadRequest, 'selection' | 'items' | 'containsDirectory'>) => {
    setStartingIn(bucketName);
    try {
      await startUploads({ bucketName, s3BasePrefix: currentPath, ...chosen });
    } catch (error) {
      // The user's own cancelling is no failure and gets no toast; the finally block still runs.
      if (error instanceof UploadStartError && error.name === 'UploadCanceledError') return;
      fail('Upload Error', describeUploadFailure(error));
    } finally {
      // Only one bucket is remembered. If a start in bucket A ends after one in B has begun, the
      // mark is B's and has to stay.
      setStartingIn((current) => (current === bucketName ? undefined : current));
    }
  };
  const isPending = startingIn === bucketName;
  const choose = async (selection: UploadSelection) => {
    if (refusal) return push(refusal);
    // The buttons keep the focus meanwhile, and can be pressed.
    if (!isPending) await start({ selection });
  };
  const steady = useSteady({
    uploadFiles: () => choose('files'),
    uploadFolders: () => choose('folders'),
    async uploadDropped(event: Pick<DragEvent, 'dataTransfer'>) {
      if (refusal) return push(refusal);
      try {
        // Read before anything is awaited, since the browser gives access to a drop's data only
        // while its event is being handled.
        const containsDirectory = holdsFolder(event);
        const { items, skipped } = await extractDropItems(event);
        // Nothing usable is an error and ends here. If only some items were skipped, a plain
        // notice names them and the rest are uploaded.
        if (skipped.length > 0 && items.length === 0) return fail('Upload Error', nothingReadable);
        if (skipped.length > 0) push({ title: 'Some files skipped', message: describeSkipped(skipped) });
        if (items.length > 0) await start({ items, containsDirectory });
      } catch (error) {
        // Failures of startUploads do not get here, as start catches and tells them itself.
        console.error('[BucketObjectsList] Failed to extract drop items', error);
        const reason = messageOf(error, 'Check your file permissions.');
        fail('Upload Error', `Couldn't process the files. ${reason}`);
      }
    },
  });
  return { ...steady, isPending };
}

const nothingReadable =
  "Couldn't read the dropped files. Try the Upload button — drag-and-drop only works for files saved on your computer.";

function describeSkipped(names: readonly string[]): string {
  // At most three names are shown: for five skipped items the message lists the first three and
  // adds (+2 more), and for three or fewer it adds nothing.
  const more = names.length > 3 ? ` (+${names.length - 3} more)` : '';
  const count = pluralizeCount(names.length, 'item');
  return `Skipped ${count}: ${names.slice(0, 3).join(', ')}${more}. They have no filesystem path — use the Upload button.`;
}
