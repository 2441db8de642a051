import type { BackfillProgress } from '@corvane/bridge/lambda/backfill.ts';
import { useEffect } from 'react';
import { createStore, useStore } from 'zustand';

/** How the last backfill of each function from each bucket stands. They go on whatever the window shows meanwhile. */
const runs = createStore<ReadonlyMap<string, BackfillProgress>>()(() => new Map());

/** Functions are named by their ARNs, which tell their accounts, too. */
const placeOf = (functionArn: string, bucketName: string) => `${bucketName} ${functionArn}`;

let isFollowing = false;

function followAll(): void {
  if (isFollowing) return;
  isFollowing = true;
  api.onLambdaBuilderBackfillProgress((progress) => {
    const { functionName, bucketName } = progress.asked;
    runs.setState((all) => new Map(all).set(placeOf(functionName, bucketName), progress), true);
  });
}

/** How the last backfill of a function from a bucket stands, also when it was begun elsewhere. */
export function useBackfillRun(functionArn: string, bucketName: string): BackfillProgress | undefined {
  useEffect(followAll, []);
  return useStore(runs, (all) => all.get(placeOf(functionArn, bucketName)));
}

/** The backfills from a bucket that run, whichever functions they are for. */
export function useRunningBackfills(bucketName: string): BackfillProgress[] {
  useEffect(followAll, []);
  const all = useStore(runs);
  return [...all.values()].filter((run) => run.asked.bucketName === bucketName && isRunning(run));
}

export function isRunning({ phase }: BackfillProgress): boolean {
  return phase === 'listing' || phase === 'invoking';
}
