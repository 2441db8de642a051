import type { PendingSync } from '@corvane/bridge/folder-sync/events.ts';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import type { PushPlan } from '../plan/planPush.ts';
import type { MissingPath } from '../scan/scanFolder.ts';

/** The share of the known files, and their least number, whose deletion looks like a drive that is not mounted. */
const CATASTROPHIC_DELETE_RATIO = 0.5;
const CATASTROPHIC_DELETE_MIN = 10;

/** In milliseconds: deletions that follow each other sooner count together. */
const longestEmptying = 60 * 60_000;

/** How many paths of each kind the user is shown. */
const sampleSize = 25;

/** Why a plan must wait for the user's consent; nothing when it need not. A danger counts more than a wish to look. */
export function shouldRequireSyncConfirmation(
  plan: Pick<PendingSync, 'uploads' | 'renames' | 'deletes' | 'cacheSize'>,
  isPreviewRequired: boolean | undefined,
): PendingSync['reason'] | undefined {
  const { uploads, renames, deletes, cacheSize } = plan;
  const isLarge = deletes >= CATASTROPHIC_DELETE_MIN && deletes / cacheSize >= CATASTROPHIC_DELETE_RATIO;
  if (cacheSize > 0 && (isLarge || deletes >= cacheSize)) return 'catastrophic-delete';
  return isPreviewRequired && uploads + renames + deletes > 0 ? 'preview-required' : undefined;
}

/** A plan that must wait for the user. */
export interface ParkedPlan {
  summary: PendingSync;
  /** The user knows the plan already. */
  isRepeated: boolean;
}

/** Keeps plans that need the user's consent. It is asked before a run changes anything. */
export class ConfirmationGate {
  readonly #parked = new Map<string, { summary: PendingSync; deletions: readonly MissingPath[] }>();
  /** What the user has agreed to delete, for the next run alone. */
  readonly #confirmed = new Map<string, ReadonlySet<string>>();
  /** How many files were known before the latest deletions: a folder that is moved away is emptied bit by bit. */
  readonly #before = new Map<string, { cacheSize: number; until: number }>();

  get summaries(): PendingSync[] {
    return [...this.#parked.values()].map(({ summary }) => summary);
  }

  has(profileId: string): boolean {
    return this.#parked.has(profileId);
  }

  /** Keeps a plan that must wait; answers nothing when it may pass. */
  park(profile: FolderSyncProfile, plan: PushPlan): ParkedPlan | undefined {
    const before = this.#parked.get(profile.id);
    this.#parked.delete(profile.id);
    const isConfirmed = this.#isConfirmed(profile.id, plan);
    this.#confirmed.delete(profile.id);
    const changes = summarizePlan(plan);
    const reason = isConfirmed ? undefined : this.#reasonToWait(profile, changes);
    if (isConfirmed || changes.cacheSize === 0) this.#before.delete(profile.id);
    if (!reason) return undefined;
    const summary = { profileId: profile.id, reason, ...changes };
    this.#parked.set(profile.id, { summary, deletions: plan.deletions });
    return { summary, isRepeated: before !== undefined && isSamePlan(before.summary, summary) };
  }

  /** Lets the parked plan's deletions pass the next run; false when there is none. */
  confirm(profileId: string): boolean {
    const parked = this.#parked.get(profileId);
    if (!parked) return false;
    this.#parked.delete(profileId);
    this.#confirmed.set(profileId, new Set(parked.deletions.map(({ relPath }) => relPath)));
    return true;
  }

  /** A consent that the run before did not need serves no later one. */
  endConsent(profileId: string): void {
    this.#confirmed.delete(profileId);
  }

  forget(profileId: string): void {
    this.#parked.delete(profileId);
    this.#confirmed.delete(profileId);
  }

  #reasonToWait(
    { id, requirePreviewOnEverySync }: FolderSyncProfile,
    changes: Omit<PendingSync, 'profileId' | 'reason'>,
  ): PendingSync['reason'] | undefined {
    const { cacheSize, deletes } = changes;
    const before = this.#before.get(id);
    const isRecent = before !== undefined && performance.now() < before.until;
    const most = isRecent ? Math.max(cacheSize, before.cacheSize) : cacheSize;
    const all = { ...changes, cacheSize: most, deletes: deletes && deletes + most - cacheSize };
    const reason = shouldRequireSyncConfirmation(all, requirePreviewOnEverySync);
    const until = reason ? Number.POSITIVE_INFINITY : performance.now() + longestEmptying;
    if (deletes > 0) this.#before.set(id, { cacheSize: most, until });
    return reason;
  }

  #isConfirmed(profileId: string, { deletions }: PushPlan): boolean {
    const confirmed = this.#confirmed.get(profileId);
    return confirmed !== undefined && deletions.every(({ relPath }) => confirmed.has(relPath));
  }
}

function summarizePlan({
  uploads,
  markers,
  renames,
  deletions,
  cacheSize,
}: PushPlan): Omit<PendingSync, 'profileId' | 'reason'> {
  const pathsOf = (files: readonly { relPath: string }[]) =>
    files.slice(0, sampleSize).map(({ relPath }) => relPath);
  return {
    uploads: uploads.length + markers.length,
    deletes: deletions.length,
    renames: renames.length,
    bytesToUpload: uploads.reduce((sum, { size }) => sum + size, 0),
    cacheSize,
    sampleUploads: [...pathsOf(uploads), ...markers.slice(0, sampleSize)].slice(0, sampleSize),
    sampleDeletes: pathsOf(deletions),
    sampleRenames: renames
      .slice(0, sampleSize)
      .map(({ from, to }) => ({ from: from.relPath, to: to.relPath })),
  };
}

function isSamePlan(one: PendingSync, other: PendingSync): boolean {
  const facts = ['reason', 'uploads', 'deletes', 'renames', 'cacheSize'] as const;
  return facts.every((fact) => one[fact] === other[fact]);
}
