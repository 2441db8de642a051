import { replaceEqualDeep } from '@tanstack/react-query';
import { useCallback, useEffect, useState } from 'react';
import { keepPlaces } from './keepPlaces.ts';
import { readTransfers, type TransfersRead } from './readTransfers.ts';
import { type TransferRates, updateTransferRates } from './transferRates.ts';

interface FeedState extends TransfersRead {
  rates: TransferRates;
  /** The list has been read. */
  loaded: boolean;
}

export interface TransferFeed extends FeedState {
  /** Reads the list now. */
  refresh: () => Promise<void>;
}

const unread: FeedState = {
  items: [],
  uploads: { running: 0, waiting: 0 },
  error: null,
  rates: {},
  loaded: false,
};

/** The list of all transfers, read anew each so many milliseconds while the window can be seen. */
export function useTransferFeed(interval: number): TransferFeed {
  const [missing] = useState(() => new Set<string>());
  const [state, setState] = useState(unread);

  const refresh = useCallback(async () => {
    const read = await readTransfers(missing);
    const now = Date.now();
    setState((before) =>
      // What is as before stays the same, and is not drawn anew.
      replaceEqualDeep(before, {
        ...read,
        items: keepPlaces(before.items, read.items),
        rates: updateTransferRates(before.rates, read.items, now),
        loaded: true,
      }),
    );
  }, [missing]);

  useEffect(() => {
    const poll = () => {
      if (!document.hidden) refresh();
    };
    poll();
    const timer = setInterval(poll, interval);
    document.addEventListener('visibilitychange', poll);
    // The top bar is not to count for long what has ended, nor to leave out what begins.
    const downloads = new Set<string>();
    let awaitsUpload = true;
    const ends = [
      api.onUploadProcessingStarted(() => {
        awaitsUpload = true;
      }),
      // Before its first bytes have left, an upload does not count as running.
      api.onUploadProgress(({ transferredBytes }) => {
        if (!awaitsUpload || transferredBytes === 0) return;
        awaitsUpload = false;
        poll();
      }),
      api.onUploadSessionComplete(poll),
      api.onDownloadProgress(({ key, downloadedBytes, totalBytes }) => {
        const isRunning = downloadedBytes < totalBytes;
        if (isRunning === downloads.has(key)) return;
        if (isRunning) downloads.add(key);
        else downloads.delete(key);
        poll();
      }),
    ];
    return () => {
      for (const end of ends) end();
      clearInterval(timer);
      document.removeEventListener('visibilitychange', poll);
    };
  }, [interval, refresh]);

  return { ...state, refresh };
}
