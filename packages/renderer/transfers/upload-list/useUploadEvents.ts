/*
 * Subscribes to the upload events of `api` while the component is mounted and turns them into
 * rows, toasts and newly shown objects. Progress and cancellations go straight to `uploadRows`,
 * while the end of a file or request also reaches `newObjects`. A separate subscription to the
 * rows' view opens the list when it grows.
 */
import type { UploadOutcome, UploadSessionOutcome } from '@corvane/bridge/transfers/uploads.ts';
import { useEffect, useEffectEvent } from 'react';
import { useToast } from '../../ui/index.ts';
import { describeRequestEnd } from './describeRequestEnd.ts';
import { openUploadList, uploadListStore, uploadRows } from './uploadListStore.ts';
import { type ShownFolder, useNewObjects } from './useNewObjects.ts';

/** Feeds the list with the uploads that the main process tells of, and has the object browser show the new files. */
export function useUploadEvents(shown: ShownFolder): void {
  const { push } = useToast();
  const newObjects = useNewObjects(shown);

  // An effect event reads `shown` and `newObjects` of the latest render, so the effect below can
  // subscribe once with an empty dependency list.
  const endFile = useEffectEvent((outcome: UploadOutcome) => {
    uploadRows.end(outcome);
    newObjects.add(outcome);
  });
  const endRequest = useEffectEvent((outcome: UploadSessionOutcome) => {
    uploadRows.endRequest(outcome);
    // The user was asked whether to replace what was there, and has decided against all of it.
    if (uploadRows.isEmpty) uploadListStore.setState({ isOpen: false });
    // Comes after the closing above, so a request with errors leaves the list open even if it was
    // dismissed.
    if (outcome.counts.error > 0) uploadListStore.setState({ isOpen: true, isDismissed: false });
    const notice = describeRequestEnd(outcome, uploadRows.active > 0);
    if (notice) push(notice);
    const bucketName = outcome.bucketName ?? shown.bucketName;
    if (bucketName && outcome.counts.completed > 0) newObjects.showAll(bucketName);
  });

  useEffect(() => {
    const ends = [
      api.onUploadProcessingStarted(() => {
        uploadRows.begin();
        openUploadList();
      }),
      api.onUploadProgress((progress) => uploadRows.progress(progress)),
      api.onUploadFileComplete((outcome) => endFile(outcome)),
      api.onUploadsCanceled((canceled) => uploadRows.cancelWaiting(canceled)),
      api.onUploadSessionComplete((outcome) => endRequest(outcome)),
      uploadRows.view.subscribe((view, before) => {
        const hasGrown = countOf(view) > countOf(before);
        if (hasGrown && !uploadListStore.getState().isDismissed) openUploadList();
      }),
    ];
    return () => {
      for (const end of ends) end();
    };
  }, []);
}

/**
 * Both lists count together, so rows that move between them are no growth: 3 current and 2
 * earlier, then 0 and 5, is 5 each time.
 */
const countOf = ({ current, earlier }: { current: readonly number[]; earlier: readonly number[] }) =>
  current.length + earlier.length;
