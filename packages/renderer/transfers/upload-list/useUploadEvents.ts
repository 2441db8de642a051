import type { UploadOutcome, UploadSessionOutcome } from '@corvane/bridge/transfers/uploads.ts';
import { type Query, useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useRef } from 'react';
import { useToast } from '../../ui/index.ts';
import { describeRequestEnd, failuresIn } from './describeRequestEnd.ts';
import { openUploadList, uploadListStore, uploadRows } from './uploadListStore.ts';

/** The folder that the object browser shows. */
export interface ShownFolder {
  bucketName: string | undefined;
  /** Its prefix; empty for the bucket's root. */
  path: string;
  region: string;
}

/** How often the shown folder is read again while files arrive in it, in milliseconds. */
const refreshEvery = 2_000;

/** Feeds the list with the uploads that the main process tells of, and has the object browser show the new files. */
export function useUploadEvents(shown: ShownFolder): void {
  const { push } = useToast();
  const queryClient = useQueryClient();
  const nextRefresh = useRef<ReturnType<typeof setTimeout>>(undefined);

  const refreshShown = useEffectEvent(() => {
    nextRefresh.current = undefined;
    void queryClient.invalidateQueries({
      queryKey: ['bucketObjects', shown.bucketName, shown.path, shown.region],
      predicate: hasOnePage,
    });
  });
  const endFile = useEffectEvent((outcome: UploadOutcome) => {
    uploadRows.end(outcome);
    const isShown = outcome.bucketName === shown.bucketName && outcome.s3Key.startsWith(shown.path);
    if (outcome.success && isShown) nextRefresh.current ??= setTimeout(refreshShown, refreshEvery);
  });
  const endRequest = useEffectEvent((outcome: UploadSessionOutcome) => {
    uploadRows.endRequest(outcome);
    // The user was asked whether to replace what was there, and has decided against all of it.
    if (uploadRows.isEmpty) uploadListStore.setState({ isOpen: false });
    if (failuresIn(outcome).length > 0) uploadListStore.setState({ isOpen: true, isDismissed: false });
    const notice = describeRequestEnd(outcome);
    if (notice) push(notice);
    const bucketName = outcome.bucketName ?? shown.bucketName;
    if (!bucketName || !outcome.results.some(({ success }) => success)) return;
    for (const kind of ['bucketObjects', 'objectVersions'])
      void queryClient.invalidateQueries({ queryKey: [kind, bucketName] });
  });

  useEffect(() => {
    const ends = [
      api.onUploadProcessingStarted(() => {
        uploadRows.begin();
        openUploadList();
      }),
      api.onUploadProgress((progress) => uploadRows.progress(progress)),
      api.onUploadFileComplete((outcome) => endFile(outcome)),
      api.onUploadSessionComplete((outcome) => endRequest(outcome)),
      uploadRows.view.subscribe((view, before) => {
        const hasGrown = countOf(view) > countOf(before);
        if (hasGrown && !uploadListStore.getState().isDismissed) openUploadList();
      }),
    ];
    return () => {
      clearTimeout(nextRefresh.current);
      nextRefresh.current = undefined;
      for (const end of ends) end();
    };
  }, []);
}

const countOf = ({ current, earlier }: { current: readonly number[]; earlier: readonly number[] }) =>
  current.length + earlier.length;

/** A long list would be read page by page each time; it is read again when all files are there. */
function hasOnePage({ state }: Query): boolean {
  const { pages = [] } = (state.data ?? {}) as { pages?: unknown[] };
  return pages.length < 2;
}
