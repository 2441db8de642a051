import { randomUUID } from 'node:crypto';
import type {
  FolderComparison,
  FolderPair,
  SyncAction,
  SyncItem,
  SyncPlan,
} from '@corvane/bridge/two-panes/localSync.ts';
import { holdClient } from '../../connections/index.ts';
import { isFilled, numberWithin, requireInput } from '../../inputs.ts';
import { fileStatus } from '../local-folders/fileStatus.ts';
import { planLifetime } from '../lockedSyncPlans.ts';
import { buildSyncPlan } from './buildSyncPlan.ts';
import { compareSyncInventories, indexSyncItems } from './compareSyncInventories.ts';
import type { ComparisonServices } from './comparisonServices.ts';
import { countBy } from './countBy.ts';
import { enrichSharedSyncItems } from './enrichSharedSyncItems.ts';
import { ignoresCase } from './ignoresCase.ts';
import { limitOf } from './limitOf.ts';
import { normalizeComparePrefix } from './listPlace.ts';
import { listS3SyncInventory } from './listS3SyncInventory.ts';
import { scanLocalFolder } from './scanLocalFolder.ts';
import { sharedItems } from './sharedItems.ts';
import { verifyContents } from './verifyContents.ts';

const byteBudget = numberWithin(0, Number.POSITIVE_INFINITY, Math.trunc);

/** Compares a local folder with a place in a bucket, and locks what could be done about the differences. It changes nothing. */
export async function compareLocalS3(
  services: ComparisonServices,
  { localPath, localIsSource, bucket, prefix, maxObjects, verifyChecksums, maxChecksumBytes }: FolderPair,
): Promise<FolderComparison> {
  const client = holdClient(services);
  const owner = services.identity.currentOwner()!;
  requireInput(isFilled(bucket), 'S3 bucket is required');
  const place = { bucket: bucket.trim(), prefix: normalizeComparePrefix(prefix) };
  const root = await services.folders.resolve(localPath, localIsSource ? 'read' : 'write');
  requireInput((await fileStatus(root)).isDirectory(), 'Choose a real local directory, not a symbolic link');

  const limit = limitOf(maxObjects);
  const [local, remote] = await Promise.all([
    scanLocalFolder(root, limit),
    listS3SyncInventory(client, place, limit),
  ]);
  // What is behind a link was not looked at, so it would seem to be missing.
  const objects = remote.items.filter(({ relativePath }) => !isBehindLink(relativePath, local.links));
  // Objects can have names that differ only in case, but would then overwrite each other in such a folder.
  const isCaseIgnored =
    !localIsSource &&
    (await ignoresCase(
      root,
      local.items.map(({ realName }) => realName),
    ));
  const files = indexSyncItems(localIsSource ? 'Source' : 'Target', local.items, isCaseIgnored);
  const stored = indexSyncItems(localIsSource ? 'Target' : 'Source', objects, isCaseIgnored);
  const shared = sharedItems(files, stored);
  const where = { root, bucket: place.bucket, client };
  if (verifyChecksums) await verifyContents(shared, where, byteBudget(maxChecksumBytes, 0));
  else await enrichSharedSyncItems(shared, where);

  const rows = localIsSource ? compareSyncInventories(files, stored) : compareSyncInventories(stored, files);
  const [here, there] = [{ kind: 'local', path: root } as const, { kind: 's3', ...place } as const];
  const plan = {
    id: randomUUID(),
    owner,
    createdAt: Date.now(),
    safeToApply: !local.truncated && !remote.truncated,
    source: localIsSource ? here : there,
    target: localIsSource ? there : here,
    rows,
    update: buildSyncPlan(rows, 'update'),
    mirror: buildSyncPlan(rows, 'mirror'),
  };
  services.plans.add(plan);
  return {
    planId: plan.id,
    expiresAt: new Date(plan.createdAt + planLifetime).toISOString(),
    rows,
    safeToApply: plan.safeToApply,
    local: { ...sumOf(local.items), truncated: local.truncated, skippedSymlinks: local.links.size },
    remote: {
      ...sumOf(objects),
      truncated: remote.truncated,
      pages: remote.pages,
      region: services.clients.regionOf(place.bucket),
    },
    update: withCounts(plan.update),
    mirror: withCounts(plan.mirror),
    checksumsVerified: verifyChecksums === true,
  };
}

/** Whether a path is that of a link, or leads through one. */
function isBehindLink(path: string, links: ReadonlySet<string>): boolean {
  for (let end = path.length; end > 0; end = path.lastIndexOf('/', end - 1))
    if (links.has(path.slice(0, end))) return true;
  return false;
}

function sumOf(items: readonly SyncItem[]): { count: number; bytes: number } {
  return { count: items.length, bytes: items.reduce((sum, { size }) => sum + size, 0) };
}

function withCounts(actions: SyncAction[]): SyncPlan {
  return { actions, counts: countBy(actions.map(({ type }) => type)) };
}
