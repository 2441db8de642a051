import type {
  CrossProfileSyncPlan,
  CrossProfileSyncRelationship,
} from '@corvane/bridge/cross-profile/syncRelationship.ts';
import { inLanes } from '../../async/inLanes.ts';
import { inThousands } from '../../text/inThousands.ts';
import { findDeletionBlockers } from './deletionLimits.ts';
import { isAlike } from './isAlike.ts';
import { isEdited } from './isEdited.ts';
import type { KnownCopies } from './knownCopies.ts';
import type { InStepWriter, LastInStep } from './lastInStep.ts';
import { listInOrder } from './listInOrder.ts';
import { type Pair, pairUp } from './pairUp.ts';
import type { SharedObject, Sides } from './sides.ts';

/** What is to be done about one key. "keep": somebody has changed it at the destination, and it stays so. */
export type PlannedAction = Pair & { action: 'copy' | 'update' | 'delete' | 'keep' };

type Verdict = 'alike' | 'outdated' | 'edited';

const longestSample = 200;
/** So many keys are looked at side by side, where their lists do not tell whether they are alike. */
const lanes = 16;
const keysAtOnce = 512;

const notes = {
  fast: 'Fast comparison uses object size and ETag as change signals. Metadata-only drift is not detected, and multipart or differently encrypted copies can be conservatively recopied.',
  verified:
    'Verified comparison performs HEAD and tag requests for shared keys. It can detect metadata/tag drift and uses full-object checksums when available.',
};

/** What is known of earlier comparisons and runs. */
interface SyncMemory {
  known: KnownCopies;
  lastInStep: LastInStep;
  /** When the last run between the same places ended. */
  lastRunAt?: string | undefined;
  /** Notes what a run leaves, for the next one. */
  writer?: InStepWriter | undefined;
}

/**
 * Finds out what the destination lacks, has otherwise or has too much. `onAction` hears of each of these in the order of the
 * keys, and is waited for. Changes nothing.
 */
export async function compareSides(
  sides: Sides,
  relationship: CrossProfileSyncRelationship,
  signal: AbortSignal,
  { known, lastInStep, lastRunAt, writer }: SyncMemory,
  onAction: (action: PlannedAction) => unknown = () => {},
): Promise<CrossProfileSyncPlan> {
  const plan = emptyPlan(relationship);
  const judge = async (shared: SharedObject): Promise<Verdict> => {
    if (await isAlike(sides, shared, relationship, known)) return 'alike';
    const lastRun = { at: lastRunAt, isNoted: lastInStep.isKnown };
    return (await isEdited(sides, shared, lastRun)) ? 'edited' : 'outdated';
  };
  const settle = async (pairs: readonly Pair[]) => {
    const verdicts = new Map<Pair, Verdict>();
    await inLanes(lanes, pairs.filter(isShared), async (pair) => {
      signal.throwIfAborted();
      const verdict = await judge(pair);
      verdicts.set(pair, verdict);
    });
    for (const pair of pairs) {
      const verdict = verdicts.get(pair);
      if (writer && isShared(pair)) note(writer, pair, verdict!);
      const action = count(plan, pair, verdict, relationship.mode);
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
    waiting.push(isShared(pair) ? { ...pair, before: await lastInStep.find(pair.source.key) } : pair);
    if (waiting.length < keysAtOnce) continue;
    await settle(waiting);
    waiting = [];
  }
  await settle(waiting);
  plan.blockers.push(...findDeletionBlockers(plan, relationship.deletePolicy));
  plan.canApply = plan.blockers.length === 0;
  if (!plan.truncated) writer?.finish();
  return plan;
}

function isShared(pair: Pair): pair is SharedObject {
  return pair.source !== undefined && pair.destination !== undefined;
}

/** Adds a key to the plan, and answers what is to be done about it. */
function count(
  plan: CrossProfileSyncPlan,
  { source, destination }: Pair,
  verdict: Verdict | undefined,
  mode: CrossProfileSyncRelationship['mode'],
): PlannedAction['action'] | undefined {
  if (source) plan.sourceObjects++;
  if (destination) plan.destinationObjects++;
  if (verdict === 'alike') {
    plan.matchedObjects++;
    return undefined;
  }
  if (verdict === 'edited') {
    const isKept = mode !== 'mirror';
    plan[isKept ? 'keptObjects' : 'editedObjects']! += 1;
    if (isKept) return 'keep';
  }
  if (!source && mode !== 'mirror') return undefined;
  const action = !source ? 'delete' : destination ? 'update' : 'copy';
  const { key, size } = (source ?? destination)!;
  plan[`${action}Objects`]++;
  plan[action === 'delete' ? 'deleteBytes' : 'copyBytes'] += size;
  addToSample(plan.sample, { relativeKey: key, action, size });
  return action;
}

/** Of what somebody has changed, what was noted before stays: so it is known the next time, too. */
function note(writer: InStepWriter, { source, destination, before }: SharedObject, verdict: Verdict): void {
  if (verdict === 'edited') {
    if (before) writer.add(source.key, before);
    return;
  }
  const isAlike = verdict === 'alike';
  writer.add(source.key, {
    source: (isAlike && source.eTag) || '',
    written: source.lastModified?.getTime() ?? 0,
    destination: destination.eTag ?? '',
    replaced: isAlike ? undefined : destination.lastModified?.getTime(),
  });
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
    editedObjects: 0,
    keptObjects: 0,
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
