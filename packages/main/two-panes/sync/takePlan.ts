/*
 * Hands a stored comparison over to one run, after checking that it may still be applied. The plan
 * is looked up by its id, then tested for a complete inventory, a known mode and an owner that
 * still matches the current sign-in. The two locations are sorted into folder and bucket,
 * whichever way the sync goes. The plan leaves the store as the last step before the answer, so a
 * failed check can be put right and tried again.
 */
import type { SyncAction, SyncMode, SyncRow } from '@corvane/bridge/two-panes/localSync.ts';
import { isSameOwner, type SignedIn } from '../../connections/index.ts';
import { requireConfirmation, requireInput } from '../../requests/inputs.ts';
import type { LockedPlans, LockedSyncPlan, SyncLocation } from '../lockedSyncPlans.ts';

type Kind<Name extends SyncLocation['kind']> = Extract<SyncLocation, { kind: Name }>;

/** What the user has reviewed and confirmed. */
export interface ReviewedSync extends Pick<LockedSyncPlan, 'id' | 'owner' | 'parts'> {
  folder: Kind<'local'>;
  bucket: Kind<'s3'>;
  /** The folder is the source; otherwise the bucket is. */
  isUpload: boolean;
  actions: readonly SyncAction[];
  /** By their paths. */
  rows: ReadonlyMap<string, SyncRow>;
}

/** Takes a plan out of the store, to run it now. A refusal leaves it there. */
export function takePlan(
  plans: LockedPlans<LockedSyncPlan>,
  { planId, mode, confirm }: { planId: string; mode: SyncMode; confirm: boolean },
  identity: SignedIn['identity'],
): ReviewedSync {
  requireConfirmation(confirm, 'Explicit confirmation is required');
  const plan = plans.find(planId);
  requireInput(plan, 'Sync plan expired; compare again', 'PlanExpired');
  const { id, owner, parts, source, target, safeToApply } = plan;
  requireInput(
    safeToApply,
    'An incomplete inventory cannot be applied; narrow the folder and compare again',
    'IncompleteInventory',
  );
  // The mode also picks the list of actions from the plan below, so another string would read some
  // other property of it.
  requireInput(mode === 'update' || mode === 'mirror', 'Unknown sync mode');
  const signedIn = identity.currentOwner();
  requireInput(signedIn, 'No credentials', 'NotLoggedIn');
  requireInput(
    isSameOwner(owner, signedIn),
    'Somebody else has signed in since the comparison; compare again',
    'ConnectionChanged',
  );
  // With a bucket as source and a folder as target the two are swapped. Two folders or two buckets
  // fail the check that follows.
  const [folder, bucket] = source.kind === 'local' ? [source, target] : [target, source];
  requireInput(
    folder.kind === 'local' && bucket.kind === 's3',
    'This executor only accepts one local and one S3 location',
  );
  // Nothing is awaited between the lookup and this line, so two calls cannot both take the same
  // plan.
  plans.remove(planId);
  return {
    id,
    owner,
    parts,
    folder,
    bucket,
    isUpload: source === folder,
    actions: plan[mode],
    rows: new Map(plan.rows.map((row) => [row.relativePath, row])),
  };
}
