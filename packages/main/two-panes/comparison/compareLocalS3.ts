/*
 * Turns one request into rows of differences and two lists of actions, "update" and "mirror", over
 * the same rows. The input is checked first, then both sides are read into inventories, and what
 * lies on both sides gets checksums or times added before the rows are judged. The whole plan goes
 * to `services.plans` under a random id. The caller receives that id with the rows and actions,
 * but not the owner, the source and target, or the parts.
 */
import { randomUUID } from 'node:crypto';
import type {
  FolderComparison,
  FolderPair,
  SyncAction,
  SyncPlan,
} from '@corvane/bridge/two-panes/localSync.ts';
import { holdCredentials } from '../../connections/index.ts';
import { isFilled, numberWithin, requireInput } from '../../requests/inputs.ts';
import { placeOf } from '../../s3/places/jobPlaces.ts';
import { refuseMeeting } from '../../s3/places/refuseMeeting.ts';
import { fileStatus } from '../local-folders/fileStatus.ts';
import { planLifetime } from '../lockedSyncPlans.ts';
import type { TwoPaneServices } from '../twoPaneServices.ts';
import { buildSyncPlan } from './buildSyncPlan.ts';
import { compareSyncInventories } from './compareSyncInventories.ts';
import { enrichSharedSyncItems } from './contents/enrichSharedSyncItems.ts';
import { sharedItems } from './contents/sharedItems.ts';
import { verifyContents } from './contents/verifyContents.ts';
import { countBy } from './countBy.ts';
import { readBothSides } from './inventories/readBothSides.ts';
import { limitOf, placeIn } from './place.ts';

/** What comparisons take of the program. */
export type ComparisonServices = Pick<TwoPaneServices, 'clients' | 'identity' | 'work' | 'plans' | 'folders'>;

/**
 * There is no upper end, because how much may be downloaded is for the user to decide.
 */
const byteBudget = numberWithin(0, Number.POSITIVE_INFINITY, Math.trunc);

/** Compares a local folder with a place in a bucket, and locks what could be done about the differences. It changes nothing. */
export async function compareLocalS3(
  services: ComparisonServices,
  { localPath, localIsSource, bucket, prefix, maxObjects, verifyChecksums, maxChecksumBytes }: FolderPair,
): Promise<FolderComparison> {
  const client = holdCredentials(services);
  const owner = services.identity.currentOwner()!;
  requireInput(isFilled(bucket), 'S3 bucket is required');
  const place = placeIn(bucket, prefix);
  // A folder of which half has moved would seem to lack the rest.
  await refuseMeeting(services.work, { takes: [placeOf(services, place.bucket, place.prefix)] });
  // The folder is asked for with the right that applying the plan would need: a bucket as source
  // means that files will be written here, even though comparing only reads them.
  const root = await services.folders.resolve(localPath, localIsSource ? 'read' : 'write');
  requireInput((await fileStatus(root)).isDirectory(), 'Choose a real local directory, not a symbolic link');

  const sides = { root, place, localIsSource, limit: limitOf(maxObjects) };
  const { files, objects, parts, safeToApply, local, remote } = await readBothSides(client, sides);
  const shared = sharedItems(files, objects);
  const where = { root, bucket: place.bucket, client };
  // Both branches write their findings into the very items that `files` and `objects` hold. They
  // must therefore finish before the rows are built, or the rows would be judged without checksums
  // and content times.
  if (verifyChecksums) await verifyContents(shared, where, byteBudget(maxChecksumBytes, 0));
  else await enrichSharedSyncItems(shared, where);

  // The order of the arguments gives the direction. A file that is only in the folder becomes
  // "source-only" when the folder is the source, and "target-only" when the bucket is, which a
  // mirror would delete.
  const rows = localIsSource
    ? compareSyncInventories(files, objects)
    : compareSyncInventories(objects, files);
  const [here, there] = [{ kind: 'local', path: root } as const, { kind: 's3', ...place } as const];
  const plan = {
    id: randomUUID(),
    owner,
    createdAt: Date.now(),
    safeToApply,
    source: localIsSource ? here : there,
    target: localIsSource ? there : here,
    rows,
    parts,
    update: buildSyncPlan(rows, 'update'),
    mirror: buildSyncPlan(rows, 'mirror'),
  };
  // The plan is stored before the reply is made, so that an id the caller sees already has its
  // plan.
  services.plans.add(plan);
  return {
    planId: plan.id,
    expiresAt: new Date(plan.createdAt + planLifetime).toISOString(),
    rows,
    safeToApply,
    local,
    remote: { ...remote, region: services.clients.regionOf(place.bucket) },
    update: withCounts(plan.update),
    mirror: withCounts(plan.mirror),
    checksumsVerified: verifyChecksums === true,
  };
}

function withCounts(actions: SyncAction[]): SyncPlan {
  return { actions, counts: countBy(actions.map(({ type }) => type)) };
}
