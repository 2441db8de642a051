import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { onWakeUp } from '../../../async/onWakeUp.ts';
import { uninterrupted } from '../../../connections/index.ts';
import { mayRunByItself } from '../../ownProfiles.ts';
import type { AutomaticPullParts } from './automaticPullParts.ts';
import { EventQueue } from './eventQueue.ts';
import { ScheduledPull } from './scheduledPull.ts';

/** Brings what has changed in buckets without being asked: now and then, and as soon as a queue tells of it. */
export class AutomaticPulls {
  readonly #parts: AutomaticPullParts;
  /** By the ids of the profiles that are armed. */
  readonly #pulls = new Map<string, ScheduledPull>();
  readonly #queues = new Map<string, EventQueue>();
  #ignoreWakeUps = () => {};

  constructor(parts: AutomaticPullParts) {
    this.#parts = parts;
  }

  /** Brings what pulls by itself in line with a profile's record. One that begins with it pulls at once. */
  arm(profile: FolderSyncProfile): void {
    const { id, autoPullEnabled } = profile;
    const isWanted = autoPullEnabled || this.#queueOf(profile) !== undefined;
    if (!isWanted || !mayRunByItself(profile, this.#parts.services)) {
      this.disarm(id);
      return;
    }
    // The window's request that has changed the profile ends before.
    uninterrupted(() => {
      if (this.#pulls.size === 0) this.#ignoreWakeUps = onWakeUp(() => this.#renew());
      if (!this.#pulls.has(id)) this.#pulls.set(id, new ScheduledPull(this.#parts, id));
      // The profile may have had another queue before.
      this.#endQueues();
      this.#startQueues();
    });
  }

  /** Pulls all of a profile that is armed, as soon as that can be. */
  begin(profileId: string): void {
    uninterrupted(() => this.#pulls.get(profileId)?.begin());
  }

  /** Begins nothing more for a profile. */
  disarm(profileId: string): void {
    this.#pulls.get(profileId)?.stop();
    this.#pulls.delete(profileId);
    if (this.#pulls.size === 0) this.#ignoreWakeUps();
    this.#endQueues();
  }

  disarmAll(): void {
    for (const profileId of this.#pulls.keys()) this.disarm(profileId);
  }

  /** After a sleep, no answer comes on the connections of before. */
  #renew(): void {
    this.#endQueues(() => true);
    for (const pull of this.#pulls.values()) pull.begin();
    this.#startQueues();
  }

  /** Listens to the queues of all armed profiles. */
  #startQueues(): void {
    for (const profile of this.#profiles) {
      const name = this.#queueOf(profile);
      if (name === undefined || this.#queues.has(name)) continue;
      const queue = { url: profile.remoteEventQueueUrl!, region: profile.region };
      this.#queues.set(name, new EventQueue(this.#parts, queue, () => this.#profilesAt(name)));
    }
  }

  /** Ends the queues that no armed profile has any more, unless told otherwise. */
  #endQueues(isOver = (name: string) => this.#profilesAt(name).length === 0): void {
    for (const [name, queue] of this.#queues) {
      if (!isOver(name)) continue;
      queue.stop();
      this.#queues.delete(name);
    }
  }

  get #profiles(): FolderSyncProfile[] {
    return [...this.#pulls.keys()].flatMap((id) => this.#parts.store.profiles.getProfile(id) ?? []);
  }

  #profilesAt(queue: string): FolderSyncProfile[] {
    return this.#profiles.filter((profile) => this.#queueOf(profile) === queue);
  }

  /** Tells a profile's queue from others. There is none at a server of the user's own, whose keys AWS must never get. */
  #queueOf({ region, remoteEventQueueUrl }: FolderSyncProfile): string | undefined {
    const isAws = this.#parts.services.clients.getEndpointConfig() === null;
    return isAws && remoteEventQueueUrl ? `${region} ${remoteEventQueueUrl}` : undefined;
  }
}
