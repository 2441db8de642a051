import { useEffect, useEffectEvent, useState } from 'react';
import { useToast } from '../../ui/index.ts';
import { freshToken, useTranslation } from '../../window/index.ts';
import { refreshBucketList, useRefreshing } from './bucketListStore.ts';

const delay = 500;

interface BucketRefresh {
  /** Reads the buckets again shortly after the last of several calls, and says so when that fails. */
  refresh: () => void;
  /** A refresh was asked for and has not begun yet. */
  isAsked: boolean;
}

/** The way to refresh the list of buckets, for the one component that offers it. */
export function useBucketRefresh(): BucketRefresh {
  const { push } = useToast();
  const { t } = useTranslation();
  const isRefreshing = useRefreshing();
  const [asked, setAsked] = useState<number>();

  const run = useEffectEvent(async () => {
    setAsked(undefined);
    if (isRefreshing) return;
    const message = await refreshBucketList();
    if (message) push({ variant: 'error', title: t('sidebar.toast.refreshFailed'), message });
  });
  useEffect(() => {
    if (asked === undefined) return;
    const timer = setTimeout(run, delay);
    return () => clearTimeout(timer);
  }, [asked]);

  return { refresh: () => setAsked(freshToken()), isAsked: asked !== undefined };
}
