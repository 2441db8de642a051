/*
 * Draws the sheet and holds its traffic together. The feed supplies rows and the uploads that have
 * no row; both are summed up into the shared store, from which this header and the list take their
 * counts. Actions get the feed's refresh.
 */
import { type ReactNode, useEffect } from 'react';
import { useStore } from 'zustand';
import {
  focusSurface,
  Sheet,
  SheetContent,
  SheetDescription,
  SheetHeader,
  SheetTitle,
} from '../../ui/index.ts';
import { subscribeWindowEvent } from '../../window/index.ts';
import { transfersPanelStore } from '../transfersPanelStore.ts';
import { clearFinishedUploads } from '../upload-list/uploadListStore.ts';
import { useTransferFeed } from './feed/useTransferFeed.ts';
import { summarizeTransferGroups } from './rows/transferFigures.ts';
import { TransferList } from './TransferList.tsx';
import { useTransferActions } from './useTransferActions.ts';

/**
 * Taken once from the store, so the effects below can leave them out of their dependencies.
 */
const { setOpen, setSummary } = transfersPanelStore.getState();

/** The list of all transfers at the window's right edge, below what is given. Mounted once, as it also counts them for the top bar. */
export function TransfersPanel({ children }: { children?: ReactNode }) {
  const { open, summary } = useStore(transfersPanelStore);
  // Read each second while open, but each ten seconds when closed, since the summary is still
  // needed then.
  const { refresh, ...feed } = useTransferFeed(open ? 1_000 : 10_000);
  const actions = useTransferActions(refresh);
  const { items, otherUploads } = feed;

  useEffect(() => subscribeWindowEvent('mirelo:open-transfers', () => setOpen(true)), []);
  useEffect(() => {
    setSummary(summarizeTransferGroups(items, otherUploads));
  }, [items, otherUploads]);

  const clearFinished = async () => {
    const sources = [
      api.transferClearFinished,
      api.crossProfileTransferClearFinished,
      api.multiDownloadClearFinished,
      api.prefixMoveClearFinished,
    ];
    // Goes before the refresh: the feed merges the upload list into the journal, so finished
    // uploads left there would come back as rows.
    clearFinishedUploads();
    // Waits for each source to settle, so that one rejected clear neither stops the others nor
    // keeps the list from being read again.
    await Promise.allSettled(sources.map((clear) => clear()));
    refresh();
  };

  return (
    <Sheet open={open} onOpenChange={setOpen}>
      <SheetContent
        overlayClassName="backdrop-blur-none"
        className="w-full gap-0 overflow-hidden p-0 sm:max-w-xl"
        onOpenAutoFocus={focusSurface}
      >
        <SheetHeader className="px-5 pt-5 pb-3">
          <SheetTitle>Transfers</SheetTitle>
          <SheetDescription className="tabular-nums">
            {summary.active} active · {summary.attention} need attention · {summary.paused} paused.
            Interrupted downloads and folder moves resume from verified progress.
          </SheetDescription>
        </SheetHeader>
        {children}
        <TransferList {...feed} {...actions} counts={summary} onClearFinished={clearFinished} />
      </SheetContent>
    </Sheet>
  );
}
