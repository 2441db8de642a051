import type { UploadOutcome } from '@corvane/bridge/transfers/uploads.ts';
import { type Query, useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useRef } from 'react';
import { uploadRows } from './uploadListStore.ts';

/** The folder that the object browser shows. */
export interface ShownFolder {
  bucketName: string | undefined;
  /** Its prefix; empty for the bucket's root. */
  path: string;
  region: string;
}

/** How often the listings are brought up to date while files arrive, in milliseconds. */
const refreshEvery = 2_000;

/** Has the object browser show the files that have been uploaded. */
export function useNewObjects(shown: ShownFolder) {
  const queryClient = useQueryClient();
  /** What has come since the listings were brought up to date, by bucket. */
  const news = useRef(new Map<string, string[]>());
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(
    () => () => {
      clearTimeout(timer.current);
      timer.current = undefined;
    },
    [],
  );

  const refresh = useEffectEvent(() => {
    timer.current = undefined;
    const isAllThere = uploadRows.active === 0;
    for (const [bucketName, keys] of news.current) {
      // Folders that are not shown are read again when they are opened.
      void queryClient.invalidateQueries({ queryKey: ['bucketObjects', bucketName], refetchType: 'none' });
      if (bucketName === shown.bucketName && keys.some((key) => key.startsWith(shown.path)))
        void queryClient.refetchQueries({
          queryKey: ['bucketObjects', bucketName, shown.path, shown.region],
          type: 'active',
          // A long list would be read page by page each time.
          predicate: (listing) => isAllThere || hasOnePage(listing),
        });
    }
    news.current.clear();
  });
  return {
    /** To be called with each file. */
    add({ success, bucketName, s3Key }: UploadOutcome): void {
      if (!success || !bucketName) return;
      const keys = news.current.get(bucketName) ?? [];
      keys.push(s3Key);
      news.current.set(bucketName, keys);
      timer.current ??= setTimeout(refresh, refreshEvery);
    },
    /** To be called when all that was chosen together is there. */
    showAll(bucketName: string): void {
      news.current.delete(bucketName);
      for (const kind of ['bucketObjects', 'objectVersions'])
        void queryClient.invalidateQueries({ queryKey: [kind, bucketName] });
    },
  };
}

function hasOnePage({ state }: Query): boolean {
  const { pages = [] } = (state.data ?? {}) as { pages?: unknown[] };
  return pages.length < 2;
}
