/*
 * Resumes once what has stopped short, then polls until nothing is active or the time is over.
 * Both lists are taken before their loops, so a job that fails later is not resumed again.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { isActiveJobState } from '@corvane/bridge/cross-profile/jobState.ts';
import type { Person } from './person.ts';

const longestRest = 30_000;

/** Lets all that was begun come to its end, as far as it does by itself or is resumed once. */
export async function rest(person: Person): Promise<void> {
  const { api } = person;
  const moves = await api.prefixMoveList();
  // Only the exact status completed is left out, so a longer one that begins with that word is
  // resumed too, unless running occurs in it.
  for (const { id, status } of moves.success ? moves.jobs : [])
    if (!/running|^completed$/.test(status)) await api.prefixMoveResume(id);
  const transfers = await api.crossProfileTransferList();
  for (const { id, status } of transfers.success ? transfers.jobs : [])
    if (/paused|interrupted|failed/.test(status)) await api.crossProfileTransferResume(id);
  const end = performance.now() + longestRest;
  while (performance.now() < end && (await isBusy(person))) await sleep(50);
}

/**
 * A list whose answer is no success counts as having nothing active.
 */
async function isBusy({ api }: Person): Promise<boolean> {
  const [moves, transfers, runs, uploads, syncs] = await Promise.all([
    api.prefixMoveList(),
    api.crossProfileTransferList(),
    api.crossProfileSyncListRuns(),
    api.hasActiveUploads(),
    api.folderSyncHasActiveSyncs(),
  ]);
  return (
    (moves.success && moves.jobs.some(({ status }) => status === 'running')) ||
    (transfers.success && transfers.jobs.some(({ status }) => isActiveJobState(status))) ||
    (runs.success && runs.runs.some(({ status }) => isActiveJobState(status))) ||
    uploads.hasActive ||
    syncs.active
  );
}
