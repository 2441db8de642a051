import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { saveDialogClosed } from '@corvane/bridge/transfers/downloads.ts';
import { useMemo } from 'react';
import { createStore, useStore } from 'zustand';
import { messageOf } from '../../messageOf.ts';
import { ReviewDeclined, useChange } from '../../requests/index.ts';
import { shortenName, useToast } from '../../ui/index.ts';

interface Downloads {
  /** The objects that are being downloaded. */
  pending: readonly ObjectAddress[];
  /** How much of each has come, from 0 to 1, by its key; missing while that is unknown. */
  shares: Readonly<Record<string, number>>;
}

/** They go on wherever the browser goes meanwhile. */
const downloadsStore = createStore<Downloads>()(() => ({ pending: [], shares: {} }));

const addressOf = ({ bucketName, key }: ObjectAddress) => `s3://${bucketName}/${key}`;

/** The keys of the bucket's objects that are being downloaded. */
export function useDownloadedKeys(bucketName: string): ReadonlySet<string> {
  const pending = useStore(downloadsStore, (state) => state.pending);
  return useMemo(
    () => new Set(pending.filter((object) => object.bucketName === bucketName).map(({ key }) => key)),
    [pending, bucketName],
  );
}

/** How much of an object that is being downloaded has come, from 0 to 1, as far as that is known, and in words. */
export function useDownloadProgress(key: string): { share: number | undefined; text: string } {
  const share = useStore(downloadsStore, ({ shares }) => shares[key]);
  return { share, text: share === undefined ? 'Downloading' : `Downloading ${Math.floor(share * 100)}%` };
}

/** What the user is told of a download. */
export interface DownloadNotices {
  done: (key: string, filePath: string) => { title: string; message: string };
  failed: (key: string, reason: string) => string;
}

const nameOf = (key: string) => shortenName(key.split('/').at(-1) || key);

const shortNotices: DownloadNotices = {
  done: (key) => ({ title: 'Downloaded', message: `${nameOf(key)} saved successfully.` }),
  failed: (key, reason) => `Couldn't download ${nameOf(key)}. ${reason}`,
};

/** Saves an object on this computer, after the review of costs and permissions, and says what became of it. */
export function useDownloadObject({ done, failed } = shortNotices) {
  const { push } = useToast();
  const download = useChange({
    request: (object: ObjectAddress) => api.downloadObject(object),
    reason: ({ error, code }) => error || code || 'Unknown error downloading object.',
    name: 'Download',
    review: (object) => ({
      operation: 's3-download',
      resource: addressOf(object),
      usage: { objectCount: 1 },
      details: [
        'Object size and storage class are resolved by S3 after approval.',
        'A local save location will be requested.',
      ],
    }),
  });

  return async (object: ObjectAddress): Promise<void> => {
    const { key } = object;
    const address = addressOf(object);
    if (downloadsStore.getState().pending.some((other) => addressOf(other) === address)) return;
    const endProgress = api.onDownloadProgress((event) => {
      if (event.key !== key || event.totalBytes <= 0) return;
      const share = Math.min(1, event.downloadedBytes / event.totalBytes);
      downloadsStore.setState(({ shares }) => ({ shares: { ...shares, [key]: share } }));
    });
    downloadsStore.setState(({ pending }) => ({ pending: [...pending, object] }));
    try {
      const { filePath } = await download(object);
      push({ variant: 'success', ...done(key, filePath) });
    } catch (error) {
      const reason = messageOf(error, 'Please try again.');
      if (error instanceof ReviewDeclined || reason === saveDialogClosed) return;
      push({ variant: 'error', title: 'Download Failed', message: failed(key, reason) });
    } finally {
      endProgress();
      downloadsStore.setState(({ pending, shares: { [key]: _, ...shares } }) => ({
        pending: pending.filter((other) => other !== object),
        shares,
      }));
    }
  };
}
