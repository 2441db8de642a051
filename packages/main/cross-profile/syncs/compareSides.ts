import type {
  CrossProfileSyncPlan,
  CrossProfileSyncRelationship,
} from '@corvane/bridge/cross-profile/syncRelationship.ts';
import { inLanes } from '../../async/inLanes.ts';
import { inThousands } from '../../text/inThousands.ts';
import { findDeletionBlockers } from './deletionLimits.ts';
import { isAlike } from './isAlike.ts';
import type { KnownCopies } from './knownCopies.ts';
import { listInOrder } from './listInOrder.ts';
import { type Pair, pairUp } from './pairUp.ts';
import type { SharedObject, Sides } from './sides.ts';

/** What is to be done about one key. */
export type PlannedAction = Pair & { action: 'copy' | 'update' | 'delete' };

const longestSample = 200;
/** So many keys are looked at side by side, where their lists do not tell whether they are alike. */
const lanes = 16;
const keysAtOnce = 512;

const notes = {
  fast: 'Fast comparison uses object size and ETag as change signals. Metadata-only drift is not detected, and multipart or differently encrypted copies can be conservatively recopied.',
  verified:
    'Verified comparison performs HEAD and tag requests for shared keys. It can detect metadata/tag drift and uses full-object checksums when available.',
};

/**
 * Finds out what the destination lacks, has otherwise or has too much. `onAction` hears of each of these in the order of the
 * keys, and is waited for. Changes nothing.
 */
export async function compareSides(
  sides: Sides,
  relationship: CrossProfileSyncRelationship,
  signal: AbortSignal,
  known: KnownCopies,
  onAction: (action: PlannedAction) => unknown = () => {},
): Promise<CrossProfileSyncPlan> {
  const plan = emptyPlan(relationship);
  const settle = async (pairs: readonly Pair[]) => {
    const alike = new Set<Pair>();
    await inLanes(lanes, pairs.filter(isShared), async (pair) => {
      signal.throwIfAborted();
      if (await isAlike(sides, pair, relationship, known)) alike.add(pair);
    });
    for (const pair of pairs) {
      const action = count(plan, pair, alike.has(pair), relationship.mode);
      if (action) await onAction({ ...pair, action });
    }
  };

  let waiting: Pair[] = [];
  for await (const pair of pairUp(listInOrder(sides.source), listInOrder(sides.destination))) {
    signal.throwIfAborted();
    plan.scannedObjects++;
    if (plan.scannedObjects > relationship.maxObjectsPerRun) {
      plan.truncated = true;
      const most = inThousands(relationship.maxObjectsPerRun);
      plan.blockers.push(`The relationship exceeded its ${most} object safety limit.`);
      break;
    }
    waiting.push(pair);
    if (waiting.length < keysAtOnce) continue;
    await settle(waiting);
    waiting = [];
  }
  await settle(waiting);
  plan.blockers.push(...findDeletionBlockers(plan, relationship.deletePolicy));
  plan.canApply = plan.blockers.length === 0;
  return plan;
}

function isShared(pair: Pair): pair is SharedObject {
  return pair.source !== undefined && pair.destination !== undefined;
}

/** Adds a key to the plan, and answers what is to be done about it. */
function count(
  plan: CrossProfileSyncPlan,
  { source, destination }: Pair,
  isAlike: boolean,
  mode: CrossProfileSyncRelationship['mode'],
): PlannedAction['action'] | undefined {
  if (source) plan.sourceObjects++;
  if (destination) plan.destinationObjects++;
  if (isAlike) {
    plan.matchedObjects++;
    return undefined;
  }
  if (!source && mode !== 'mirror') return undefined;
  const action = !source ? 'delete' : destination ? 'update' : 'copy';
  const { key, size } = (source ?? destination)!;
  plan[`${action}Objects`]++;
  plan[action === 'delete' ? 'deleteBytes' : 'copyBytes'] += size;
  addToSample(plan.sample, { relativeKey: key, action, size });
  return action;
}

/** What would be deleted is to be seen before anything else: it takes the place of a copy in a full sample. */
function addToSample(
  sample: CrossProfileSyncPlan['sample'],
  entry: CrossProfileSyncPlan['sample'][number],
): void {
  if (sample.length === longestSample) {
    const lastCopy = sample.findLastIndex(({ action }) => action !== 'delete');
    if (entry.action !== 'delete' || lastCopy === -1) return;
    sample.splice(lastCopy, 1);
  }
  sample.push(entry);
}

function emptyPlan({ id, comparisonMode }: CrossProfileSyncRelationship): CrossProfileSyncPlan {
  return {
    profileId: id === 'preview' ? undefined : id,
    comparedAt: new Date().toISOString(),
    sourceObjects: 0,
    destinationObjects: 0,
    matchedObjects: 0,
    copyObjects: 0,
    updateObjects: 0,
    deleteObjects: 0,
    copyBytes: 0,
    deleteBytes: 0,
    scannedObjects: 0,
    truncated: false,
    canApply: true,
    blockers: [],
    warnings: [notes[comparisonMode]],
    sample: [],
  };
}
