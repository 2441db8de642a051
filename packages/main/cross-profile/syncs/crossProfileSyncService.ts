import type {
  CrossProfileSyncInput,
  CrossProfileSyncPlan,
  CrossProfileSyncRelationship,
  CrossProfileSyncRun,
} from '@corvane/bridge/cross-profile/syncRelationship.ts';
import type {
  CrossProfileLocation,
  CrossProfileTransferJob,
} from '@corvane/bridge/cross-profile/transferJob.ts';
import type { Shell } from '@corvane/shell';
import { endOfRequest } from '../../connections/index.ts';
import { Jobs } from '../../jobs/index.ts';
import type { Mirror } from '../../s3/places/mirrors.ts';
import { startApart } from '../../s3/places/refuseMeeting.ts';
import type { SavedProfileGuard } from '../../workbench/index.ts';
import { placeAt } from '../placesOf.ts';
import { compareSides } from './compareSides.ts';
import { CrossProfileSyncRepository } from './crossProfileSyncRepository.ts';
import { findDeletionBlockers } from './deletionLimits.ts';
import { KnownCopies } from './knownCopies.ts';
import { LastInStep } from './lastInStep.ts';
import { refuseHalfMoved } from './refuseHalfMoved.ts';
import { buildRelationship, normalizePreviewProfile, refuseCircle } from './relationshipRules.ts';
import { SyncRun, type SyncRunServices } from './syncRun.ts';
import { SyncScheduler } from './syncScheduler.ts';
import { withSides } from './withSides.ts';

interface CrossProfileSyncServices
  extends Omit<SyncRunServices, 'save' | 'known' | 'lastRunAt' | 'keepOwners' | 'refuseWithdrawn'> {
  shell: Pick<Shell, 'settings' | 'records' | 'userDataFolder'>;
  assertSavedProfileMutationsAllowed: SavedProfileGuard;
  /** Whether scheduled runs may begin: somebody is signed in, and is not signing out. */
  mayRunScheduled(): boolean;
}

const unreachable =
  'One of the two sides cannot be reached at the moment. Check the network and the sign-in of both profiles, then try again.';

/** Keeps pairs of places alike: by hand, or by their schedules. A relationship runs once at a time. */
export class CrossProfileSyncService extends Jobs<CrossProfileSyncRun> {
  readonly scheduler: SyncScheduler;
  readonly #services: CrossProfileSyncServices;
  readonly #repository: CrossProfileSyncRepository;
  readonly #known = new KnownCopies();

  constructor(services: CrossProfileSyncServices) {
    const repository = new CrossProfileSyncRepository(services.shell);
    super(repository.runs, 'Sync run not found.');
    this.#services = services;
    this.#repository = repository;
    this.scheduler = new SyncScheduler({
      repository,
      mayRun: services.mayRunScheduled,
      start: (id) => this.start(id, 'schedule'),
      isRunning: (id) => this.#findActive(id) !== undefined,
    });
  }

  /** By name. */
  listProfiles(): CrossProfileSyncRelationship[] {
    return this.#repository.listProfiles();
  }

  /** Where runs delete what the source does not have, or will once the user approves of it. */
  listMirrors(): Mirror[] {
    const { accountClients } = this.#services;
    return this.#repository
      .listProfiles()
      .filter(({ mode }) => mode === 'mirror')
      .map(({ name, source, destination }) => ({
        name,
        source: placeAt(accountClients, source),
        destination: placeAt(accountClients, destination),
      }));
  }

  /** The runs of a relationship, or of all; the newest first. */
  listRuns(relationshipId?: string): CrossProfileSyncRun[] {
    return this.listJobs().filter(({ profileId }) => !relationshipId || profileId === relationshipId);
  }

  getRun(id: string): CrossProfileSyncRun {
    return this.require(id);
  }

  /**
   * Fails with what is wrong with the input, and for a new mirror also while objects are on their way to or from its destination:
   * who moves them there would have been refused.
   */
  async saveProfile(input: CrossProfileSyncInput): Promise<CrossProfileSyncRelationship> {
    const build = () => {
      const stored = input.id === undefined ? undefined : this.#repository.getProfile(input.id);
      const profile = buildRelationship(input, stored);
      refuseCircle(profile, this.#repository.listProfiles());
      return { profile, isNewMirror: profile.mode === 'mirror' && !isSameMirror(profile, stored) };
    };
    const { accountClients, jobsAtWork } = this.#services;
    const { profile, isNewMirror } = build();
    const takes = isNewMirror ? [placeAt(accountClients, profile.destination)] : [];
    return await startApart(jobsAtWork, { takes }, () => {
      const { profile } = build();
      this.#repository.saveProfile(profile);
      return profile;
    });
  }

  /** Answers whether there was one. */
  deleteProfile(id: string): boolean {
    if (this.#findActive(id))
      throw new Error('Cancel the active sync run before deleting this relationship.');
    return this.#repository.deleteProfile(id);
  }

  /** Finds out what a run would do. Waits for nothing: without a network or with expired keys it fails. */
  async preview(input: { profileId: string } | CrossProfileSyncInput): Promise<CrossProfileSyncPlan> {
    const relationship =
      'profileId' in input ? this.#requireProfile(input.profileId) : normalizePreviewProfile(input);
    await refuseHalfMoved(this.#services, relationship);
    const hold = new AbortController();
    const request = endOfRequest()?.signal;
    const signal = request ? AbortSignal.any([request, hold.signal]) : hold.signal;
    const onWaiting = (reason?: string) => {
      if (reason) hold.abort(Object.assign(new Error(unreachable), { name: 'AbortError' }));
    };
    const lastRunAt = this.#findLastRun(relationship);
    const { userDataFolder } = this.#services.shell;
    await using lastInStep = new LastInStep(userDataFolder, relationship);
    using writer = lastInStep.isKnown ? undefined : lastInStep.writeReview();
    return await withSides(this.#services.accountClients, relationship, { signal, onWaiting }, (sides) =>
      compareSides(sides, relationship, signal, {
        known: this.#known,
        lastInStep,
        lastRunAt,
        writer,
      }),
    );
  }

  /** Runs a relationship in the background, whether or not its schedule is on. */
  start(relationshipId: string, trigger: CrossProfileSyncRun['trigger'] = 'manual'): CrossProfileSyncRun {
    const relationship = this.#requireProfile(relationshipId);
    this.#refuseReadOnly(relationship);
    const active = this.#findActive(relationshipId);
    if (active) throw new Error(`This relationship already has an active run (${active.id}).`);
    const now = new Date().toISOString();
    const { name, source, destination } = relationship;
    const run: CrossProfileSyncRun = {
      id: `sync_run_${crypto.randomUUID()}`,
      profileId: relationshipId,
      relationship: { name, source, destination },
      trigger,
      status: 'queued',
      createdAt: now,
      updatedAt: now,
      childTransferJobIds: [],
      copiedObjects: 0,
      deletedObjects: 0,
      failedObjects: 0,
      warnings: [],
    };
    this.rows.add(run);
    this.#services.emit(run);
    return this.keep(
      new SyncRun(run, relationship, {
        ...this.#services,
        save: (state) => this.#save(state),
        known: this.#known,
        lastRunAt: this.#findLastRun(relationship),
        keepOwners: (transfer) => this.#keepOwners(relationshipId, transfer),
        refuseWithdrawn: (plan) => this.#refuseWithdrawn(relationship, plan),
      }),
    );
  }

  /** Settles when nothing of the run goes on any more. One that has ended stays as it has ended. */
  async cancel(id: string): Promise<CrossProfileSyncRun> {
    this.running.get(id)?.live.enter({ status: 'canceling' });
    return await this.halt(id);
  }

  #save(run: CrossProfileSyncRun): void {
    this.rows.update(run);
    if (!run.completedAt) return;
    try {
      this.#repository.updateProfile(run.profileId, {
        lastRunAt: run.completedAt,
        lastRunStatus: run.status,
        lastRunId: run.id,
        lastError: run.error,
      });
    } catch (error) {
      console.error(`[syncs] The outcome of ${run.id} could not be noted`, error);
    }
  }

  /** When the last run between the same places ended: a relationship may have had others. */
  #findLastRun({ id, source, destination }: CrossProfileSyncRelationship): string | undefined {
    const last = this.listJobs().find(({ completedAt, profileId, relationship: between }) => {
      if (!completedAt || !between) return completedAt && profileId === id;
      return isSamePlace(between.source, source) && isSamePlace(between.destination, destination);
    });
    return last?.completedAt;
  }

  /** The name of a deleted bucket is free for everybody: later runs must not reach somebody else's. */
  #keepOwners(id: string, { source, destination }: CrossProfileTransferJob): void {
    const relationship = this.#requireProfile(id);
    this.#repository.updateProfile(id, {
      source: withOwner(relationship.source, source),
      destination: withOwner(relationship.destination, destination),
    });
  }

  #refuseReadOnly({ name, destination: { accountId } }: CrossProfileSyncRelationship): void {
    this.#services.assertSavedProfileMutationsAllowed(
      [{ accountId, role: 'destination' }],
      `Cross-profile sync “${name}”`,
    );
  }

  /** The copies before the deletions can take hours, in which the user may edit the relationship. */
  #refuseWithdrawn(begun: CrossProfileSyncRelationship, plan: CrossProfileSyncPlan): void {
    const now = this.#requireProfile(begun.id);
    this.#refuseReadOnly(now);
    const blockers = findDeletionBlockers(plan, now.deletePolicy);
    if (!isSamePlace(now.source, begun.source) || !isSamePlace(now.destination, begun.destination))
      blockers.push('It has other places now.');
    if (blockers.length > 0) throw new Error(`The relationship changed while syncing: ${blockers.join(' ')}`);
  }

  #requireProfile(id: string): CrossProfileSyncRelationship {
    const profile = this.#repository.getProfile(id);
    if (!profile) throw new Error('Sync relationship not found.');
    return profile;
  }

  #findActive(relationshipId: string): CrossProfileSyncRun | undefined {
    return this.running
      .values()
      .map(({ live }) => live.job)
      .find(({ profileId }) => profileId === relationshipId);
  }
}

/** The user may have changed the place since it was opened. */
function withOwner(place: CrossProfileLocation, opened: CrossProfileLocation): CrossProfileLocation {
  return isSamePlace(place, opened) ? { ...place, expectedBucketOwner: opened.expectedBucketOwner } : place;
}

function isSameMirror(
  { source, destination }: CrossProfileSyncRelationship,
  other: CrossProfileSyncRelationship | undefined,
): boolean {
  const isMirror = other?.mode === 'mirror';
  return isMirror && isSamePlace(source, other.source) && isSamePlace(destination, other.destination);
}

function isSamePlace(one: CrossProfileLocation, other: CrossProfileLocation): boolean {
  return one.accountId === other.accountId && one.bucket === other.bucket && one.prefix === other.prefix;
}
