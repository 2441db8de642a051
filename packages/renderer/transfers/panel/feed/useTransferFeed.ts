import type { CrossProfileTransferJob } from '@corvane/bridge/cross-profile/transferJob.ts';
import type { PrefixMoveJob } from '@corvane/bridge/objects/folderMoveJob.ts';
import type { MultiDownloadJob } from '@corvane/bridge/transfers/multiDownload.ts';
import type { TransferJournalEntry } from '@corvane/bridge/transfers/transferList.ts';
import { replaceEqualDeep } from '@tanstack/react-query';
import { useCallback, useEffect, useRef, useState } from 'react';
import { subscribeWindowEvent } from '../../../window/index.ts';
import { uploadRows } from '../../upload-list/uploadListStore.ts';
import { buildTransferRows } from '../rows/buildTransferRows.ts';
import type { TransferRow } from '../rows/transferRow.ts';
import { keepPlaces } from './keepPlaces.ts';
import { type ListedUploads, type OtherUploads, readUploadList, withListedUploads } from './listedUploads.ts';
import { readTransfers, type TransfersRead } from './readTransfers.ts';
import { type TransferRates, updateTransferRates } from './transferRates.ts';

interface FeedState extends TransfersRead {
  uploads: ListedUploads;
  items: readonly TransferRow[];
  rates: TransferRates;
  /** The list has been read. */
  loaded: boolean;
}

export interface TransferFeed extends Pick<FeedState, 'items' | 'rates' | 'error' | 'loaded'> {
  /** Uploads that only the upload list shows, as there are too many. */
  otherUploads: OtherUploads;
  /** Reads the list now. */
  refresh: () => Promise<void>;
}

const nothingRead: FeedState = {
  sources: {},
  uploads: { entries: [], others: { active: 0, attention: 0, paused: 0, done: 0, canceled: 0 } },
  items: [],
  error: null,
  rates: {},
  loaded: false,
};

/** The list of all transfers. It follows the news of uploads, and is read anew each so many milliseconds too. */
export function useTransferFeed(interval: number): TransferFeed {
  const journal = useRef<readonly TransferJournalEntry[]>([]);
  const [{ uploads, ...state }, setState] = useState(nothingRead);

  const refresh = useCallback(async () => {
    const read = await readTransfers();
    const now = Date.now();
    journal.current = read.sources.journal ?? [];
    const uploads = readUploadList(journal.current);
    setState((before) => withNews(before, { ...read, ...(uploads && { uploads }), loaded: true }, now));
  }, []);

  useEffect(
    () =>
      uploadRows.view.subscribe((view, before) => {
        const uploads = readUploadList(journal.current);
        if (uploads) setState((state) => withNews(state, { uploads }));
        // What leaves the upload list stands in the journal alone, which may have gone on.
        if (view.current.length + view.earlier.length < before.current.length + before.earlier.length)
          refresh();
      }),
    [refresh],
  );

  useEffect(() => {
    const poll = () => {
      if (!document.hidden) refresh();
    };
    poll();
    const timer = setInterval(poll, interval);
    document.addEventListener('visibilitychange', poll);
    // The top bar is not to count for long what has ended, nor to leave out what begins.
    const downloads = new Set<string>();
    const end = api.onDownloadProgress(({ bucketName, key, versionId, hasEnded }) => {
      // The list has no past versions.
      if (versionId) return;
      const object = `${bucketName}/${key}`;
      if (hasEnded) downloads.delete(object);
      else if (downloads.has(object)) return;
      else downloads.add(object);
      poll();
    });
    const jobs = new Map<string, string>();
    const followJob = ({ id, status }: MultiDownloadJob | PrefixMoveJob | CrossProfileTransferJob) => {
      if (jobs.get(id) === status) return;
      jobs.set(id, status);
      poll();
    };
    api.onMultiDownloadProgress(followJob);
    const endMoves = api.onPrefixMoveProgress(followJob);
    const endCopies = api.onCrossProfileTransferProgress(followJob);
    const endRestores = subscribeWindowEvent('mirelo:restores-requested', poll);
    return () => {
      end();
      endMoves();
      endCopies();
      endRestores();
      api.offMultiDownloadProgress(followJob);
      clearInterval(timer);
      document.removeEventListener('visibilitychange', poll);
    };
  }, [interval, refresh]);

  return { ...state, otherUploads: uploads.others, refresh };
}

/** The list after news of it. Rates are measured anew only with a time, as the news of uploads comes too often. */
function withNews(before: FeedState, news: Partial<FeedState>, now?: number): FeedState {
  const state = { ...before, ...news };
  const journal = withListedUploads(state.sources.journal ?? [], state.uploads);
  const items = keepPlaces(before.items, buildTransferRows({ ...state.sources, journal }));
  const rates = now === undefined ? before.rates : updateTransferRates(before.rates, items, now);
  // What is as before stays the same, and is not drawn anew.
  return replaceEqualDeep(before, { ...state, items, rates });
}
