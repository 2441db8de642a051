import type { VersionedAddress } from '@corvane/bridge/objects/browsing.ts';
import { type DownloadReply, saveDialogClosed } from '@corvane/bridge/transfers/downloads.ts';
import { useMemo } from 'react';
import { createStore, useStore } from 'zustand';
import { RequestFailure } from '../../answers/answerOf.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { ReviewDeclined, useChange } from '../../requests/index.ts';
import { shortenName, type ToastRequest, useToast } from '../../ui/index.ts';
import { openTransfersPanel } from '../../window/index.ts';

interface Progress {
  /** How much has come, from 0 to 1; missing while that is unknown. */
  share: number | undefined;
  /** What the download waits for. */
  waiting: string | undefined;
}

interface Downloads {
  /** The objects and past versions that are being downloaded. */
  pending: readonly VersionedAddress[];
  /** Of those that have begun, by their address. */
  progress: Readonly<Record<string, Progress>>;
}

/** The downloads under way. They go on wherever the browser goes meanwhile. */
const downloadsStore = createStore<Downloads>()(() => ({ pending: [], progress: {} }));

const addressOf = ({ bucketName, key, versionId }: VersionedAddress) =>
  `s3://${bucketName}/${key}${versionId ? `?versionId=${versionId}` : ''}`;

/** The keys of the bucket's objects that are being downloaded. */
export function useDownloadedKeys(bucketName: string): ReadonlySet<string> {
  const pending = useStore(downloadsStore, (state) => state.pending);
  return useMemo(() => {
    const current = pending.filter((object) => object.bucketName === bucketName && !object.versionId);
    return new Set(current.map(({ key }) => key));
  }, [pending, bucketName]);
}

interface DownloadProgress {
  isDownloading: boolean;
  /** How much has come, from 0 to 1, as far as that is known. */
  share: number | undefined;
  /** How far the download is, in words. */
  text: string;
}

/** Whether an object or a past version is being downloaded, and how far that is. */
export function useDownloadProgress(object: VersionedAddress): DownloadProgress {
  const address = addressOf(object);
  const isDownloading = useStore(downloadsStore, ({ pending }) => isAmong(pending, address));
  const { share, waiting } = useStore(downloadsStore, ({ progress }) => progress[address]) ?? {};
  const text = share === undefined ? 'Downloading' : `Downloading ${Math.floor(share * 100)}%`;
  return { isDownloading, share, text: waiting ?? text };
}

const isAmong = (pending: readonly VersionedAddress[], address: string) =>
  pending.some((object) => addressOf(object) === address);

/** What the user is told of a download. */
export interface DownloadNotices {
  done: (key: string, filePath: string, versionId?: string) => { title: string; message: string };
  failed: (key: string, reason: string) => string;
}

const nameOf = (key: string) => shortenName(key.split('/').at(-1) || key);

const shortNotices: DownloadNotices = {
  done: (key, _, versionId) => ({
    title: 'Downloaded',
    message: versionId ? `${nameOf(key)} (historical version) saved.` : `${nameOf(key)} saved successfully.`,
  }),
  failed: (key, reason) => `Couldn't download ${nameOf(key)}. ${reason}`,
};

/** What the user reads of a download that was stopped on purpose; nothing of one that has failed. */
function describeStop({ key, versionId }: VersionedAddress, error: unknown): ToastRequest | undefined {
  if (!(error instanceof RequestFailure)) return undefined;
  const { manuallyCanceled, paused } = error.reply as Extract<DownloadReply, { success: false }>;
  if (!manuallyCanceled && !paused) return undefined;
  const name = nameOf(key);
  const title = manuallyCanceled ? 'Download Cancelled' : 'Download Paused';
  // The list of transfers has no past versions.
  if (versionId) return { title, message: `Save ${name} to the same place to go on with it.` };
  return {
    title,
    message: manuallyCanceled
      ? `${name} was not saved. Transfers can download it again.`
      : `What has come of ${name} is kept. Go on with it in Transfers.`,
    action: { label: 'Open Transfers', onClick: openTransfersPanel },
  };
}

/** Saves an object or a past version on this computer, after the review, and says what became of it. */
export function useDownloadObject({ done, failed } = shortNotices) {
  const { push } = useToast();
  const download = useChange({
    request: ({ versionId, ...object }: VersionedAddress) =>
      versionId ? api.timeTravelDownloadAtVersion({ ...object, versionId }) : api.downloadObject(object),
    reason: ({ error, code }) => error || code || 'Unknown error downloading object.',
    name: 'Download',
    review: (object) => ({
      operation: 's3-download',
      resource: addressOf(object),
      usage: { objectCount: 1 },
      details: object.versionId
        ? [
            "Downloads a historical object version; retrieval and transfer pricing depend on that version's storage class and size.",
          ]
        : [
            'Object size and storage class are resolved by S3 after approval.',
            'A local save location will be requested.',
          ],
    }),
  });

  return async (object: VersionedAddress): Promise<void> => {
    const { key, versionId } = object;
    const address = addressOf(object);
    if (isAmong(downloadsStore.getState().pending, address)) return;
    const endProgress = api.onDownloadProgress((event) => {
      if (addressOf(event) !== address) return;
      const { downloadedBytes, totalBytes, statusMessage: waiting } = event;
      const share = totalBytes > 0 ? Math.min(1, downloadedBytes / totalBytes) : undefined;
      downloadsStore.setState(({ progress }) => ({
        progress: { ...progress, [address]: { share, waiting } },
      }));
    });
    downloadsStore.setState(({ pending }) => ({ pending: [...pending, object] }));
    try {
      const { filePath } = await download(object);
      push({ variant: 'success', ...done(key, filePath, versionId) });
    } catch (error) {
      const reason = messageOf(error, 'Please try again.');
      if (error instanceof ReviewDeclined || reason === saveDialogClosed) return;
      const failure: ToastRequest = {
        variant: 'error',
        title: 'Download Failed',
        message: failed(key, reason),
      };
      push(describeStop(object, error) ?? failure);
    } finally {
      endProgress();
      downloadsStore.setState(({ pending, progress: { [address]: _, ...progress } }) => ({
        pending: pending.filter((other) => other !== object),
        progress,
      }));
    }
  };
}
