import type { LeftKind } from '@corvane/bridge/connections/leftWork.ts';
import type { RecordedOwner } from '@corvane/bridge/connections/owner.ts';
import type { AuthMode } from '@corvane/bridge/connections/signIn.ts';
import type { Requests } from '@corvane/bridge/declare.ts';
import { withinTime } from '../../async/withinTime.ts';
import { messageOf } from '../../errors/messageOf.ts';
import type { HalfUpload } from '../../s3/copying/copiesUnderWay.ts';
import type { JobPlaces } from '../../s3/places/jobPlaces.ts';
import type { Mirror } from '../../s3/places/mirrors.ts';
import type { MovedObject } from '../../s3/places/movedObject.ts';
import type { WorkerCredentials } from '../identity/workerCredentials.ts';
import type { SessionCredentials } from '../session/session.ts';
import { stackOf } from './stackOf.ts';

/** The user whose work is taken up. */
export interface SignedInUser {
  authMode: AuthMode;
  credentials: SessionCredentials;
  /** Where reports about the work go: the address of the account with the makers of the program. */
  email: string | null;
}

/** Something that runs, as the question before the end of the program names it. */
export interface RunningWork {
  /** Fits behind "There are active". */
  phrase: string;
  /** Its place among the others: the lowest comes first. */
  rank: number;
  /** A sentence on what becomes of it, where the question does not say so anyway. */
  outcome?: string;
  /** A sentence on what becomes of it when the user goes to another account, given where that leaves something half done. */
  ifLeft?: string;
  /** Settles when it has ended. Given for what may be done in a moment, and then needs no question. */
  ended?: Promise<unknown>;
  /** The window alone holds it, and takes it along also when the program goes on without a window. */
  isInWindow?: boolean;
}

/** Work that goes on by itself once its owner is signed in again. */
export interface OwnedWork {
  owner: RecordedOwner;
  kind: LeftKind;
  count: number;
}

/** Whoever works in the background or for long, and what they do when the session changes or the program ends. */
export interface BackgroundOwner {
  /** For the log, and for those who stop only some of the work. */
  readonly name: string;
  /** Requests that wait for this work, and so end with it. Others are broken off at their next call to AWS. */
  readonly requests?: Requests;
  /** Ends all that runs, for a logout. When something does not stop it fails, or answers so. */
  stop?(): unknown;
  /** Whether anything runs that a logout must not leave behind. */
  isActive?(): boolean;
  /** Lets go of what is kept for the user also while nothing runs, such as watched folders. */
  release?(): unknown;
  /** Takes up the work of the user who has signed in. `release` has ended before, and waits for it afterwards. */
  resume?(user: SignedInUser): unknown;
  /** What the log says when that fails. */
  readonly notResumed?: string;
  /** What runs; nothing when the program may end without a question. */
  describeWork?(): RunningWork | readonly RunningWork[] | undefined;
  /**
   * Stops what runs because the program ends, in such a way that it can go on at the next start. All owners do so side by
   * side. What they write to, such as a database, closes at the program's last moment.
   */
  suspend?(): unknown;
  /** How long the end of the program waits for that, in milliseconds; 20 seconds unless given. */
  readonly longestSuspend?: number;
  /** What it has sent or copied in part and still needs, or will throw away by itself, whoever is signed in. */
  listHalfUploads?(): readonly HalfUpload[] | Promise<readonly HalfUpload[]>;
  /** Where it deletes what is nowhere else: nobody moves the last copy of something there. */
  listMirrors?(): readonly Mirror[];
  /** Where its unfinished jobs bring many objects from and to: nobody else copies, moves or deletes these without a word. */
  listJobPlaces?(): readonly JobPlaces[] | Promise<readonly JobPlaces[]>;
  /** What goes on once its owner is signed in, whoever that is. */
  listOwned?(): readonly OwnedWork[] | Promise<readonly OwnedWork[]>;
  /** Hears that less or more waits for an owner who is not signed in. */
  onOwnedChanged?(): unknown;
  /** Hears of each object that was moved, for what it has open. */
  onObjectMoved?(move: MovedObject): unknown;
  /** Gets what a worker needs that has clients of its own. */
  updateCredentials?(update: WorkerCredentials): unknown;
  /** Hears who is signed in, as a fingerprint; null when nobody is. It may be the same as before. */
  onIdentityChanged?(identity: string | null): unknown;
}

/** Where background work registers, so that sign-ins, logouts and the end of the program reach all of it. */
export class BackgroundWork {
  readonly #owners: BackgroundOwner[] = [];
  /** The end of each owner's last `release` or `resume`: these never overlap. */
  readonly #turns = new Map<BackgroundOwner, Promise<unknown>>();

  register(owner: BackgroundOwner): void {
    this.#owners.push(owner);
  }

  /** Whether the requests of a channel wait for work that is registered. */
  isAwaitedBy(channel: string): boolean {
    return this.#owners.some(({ requests = {} }) =>
      Object.values(requests).some((request) => request.channel === channel),
    );
  }

  /** Stops everything, or only the owners named, then fails with the messages of all that did not stop. */
  async stop(names?: readonly string[]): Promise<void> {
    const owners = this.#owners.filter(({ name }) => !names || names.includes(name));
    const stops = owners.map(async (owner) => {
      const answer = (await owner.stop?.()) as { success?: boolean; error?: string } | undefined;
      if (answer?.success === false) throw new Error(answer.error || 'Some background work did not stop');
      await this.#release(owner);
    });
    const messages = (await Promise.allSettled(stops)).flatMap((stop) =>
      stop.status === 'rejected' ? messageOf(stop.reason) : [],
    );
    if (messages.length > 0) throw new Error(messages.join('; '));
  }

  /** What runs, in the order of the question before the program ends. */
  describeWork(): RunningWork[] {
    return this.#owners
      .flatMap((owner) => owner.describeWork?.() ?? [])
      .sort((one, other) => one.rank - other.rank);
  }

  /** Stops everything because the program ends. What cannot be stopped is logged, and holds up nothing for long. */
  async suspend(): Promise<void> {
    await Promise.all(
      this.#owners.map(async (owner) => {
        const { name, longestSuspend = 20_000 } = owner;
        try {
          await withinTime(
            Promise.try(() => owner.suspend?.()),
            longestSuspend,
            'It did not stop in time',
          );
        } catch (error) {
          console.warn(`[App] ${name} did not stop before the end`, stackOf(error));
        }
      }),
    );
  }

  /** Fails while anything still runs. */
  verifyStopped(): void {
    if (this.#owners.some((owner) => owner.isActive?.())) {
      throw new Error('Some background work is still stopping. Please retry logout once it has finished.');
    }
  }

  /**
   * All uploads and copies in parts that the program still needs, or will throw away by itself: nobody else may do so. Each with
   * the name of its owner. Fails when anybody cannot tell.
   */
  async listHalfUploads(): Promise<(HalfUpload & { by: string })[]> {
    const lists = this.#owners.map(async (owner) => {
      const uploads = (await owner.listHalfUploads?.()) ?? [];
      return uploads.map((upload) => ({ ...upload, by: owner.name }));
    });
    return (await Promise.all(lists)).flat();
  }

  /** All places in which something is deleted that is nowhere else. Who cannot read their own deletes nothing there either. */
  listMirrors(): Mirror[] {
    return this.#owners.flatMap((owner) => {
      try {
        return owner.listMirrors?.() ?? [];
      } catch (error) {
        console.error(`[${owner.name}] The mirrors are not known`, stackOf(error));
        return [];
      }
    });
  }

  /** The places of all unfinished jobs. */
  listJobPlaces(): Promise<JobPlaces[]> {
    return this.#askAll('The places of unfinished jobs are', (owner) => owner.listJobPlaces?.());
  }

  /** What of all users goes on once they are signed in. */
  listOwned(): Promise<OwnedWork[]> {
    return this.#askAll('The work that waits for its owner is', (owner) => owner.listOwned?.());
  }

  /** Those whose records are damaged hold up nobody. */
  async #askAll<Item>(
    what: string,
    ask: (owner: BackgroundOwner) => readonly Item[] | Promise<readonly Item[]> | undefined,
  ): Promise<Item[]> {
    const lists = this.#owners.map(async (owner) => {
      try {
        return (await ask(owner)) ?? [];
      } catch (error) {
        console.error(`[${owner.name}] ${what} not known`, stackOf(error));
        return [];
      }
    });
    return (await Promise.all(lists)).flat();
  }

  /** Takes up the work of a user in place of the one before, unless they have gone meanwhile. */
  async resume(user: SignedInUser, isSignedIn: () => boolean): Promise<void> {
    // Side by side, as interrupted uploads take until the last of them is complete.
    await Promise.all(
      this.#owners.map(async (owner) => {
        try {
          await this.#inTurn(owner, async () => {
            if (isSignedIn()) await owner.release?.();
            if (isSignedIn()) await owner.resume?.(user);
          });
        } catch (error) {
          const { notResumed = 'Session resume failed' } = owner;
          console.error(`[loginWithCredentials] ${notResumed}`, stackOf(error));
        }
      }),
    );
  }

  /** Lets go of what is kept for a user who has signed out. */
  release(): void {
    this.#tell((owner) => this.#release(owner));
  }

  /** To be called when what `listOwned` answers changes while its owner is not signed in. */
  tellOwnedChanged(): void {
    this.#tell((owner) => owner.onOwnedChanged?.(), 'left work');
  }

  tellMoved(move: MovedObject): void {
    this.#tell((owner) => owner.onObjectMoved?.(move), 'moved object');
  }

  updateCredentials(update: WorkerCredentials): void {
    this.#tell((owner) => owner.updateCredentials?.(update));
  }

  onIdentityChanged(identity: string | null): void {
    this.#tell((owner) => owner.onIdentityChanged?.(identity));
  }

  /** Waits for nobody. What fails with one owner concerns no other, nor the sign-in. */
  #tell(tell: (owner: BackgroundOwner) => unknown, news = 'identity change'): void {
    for (const owner of this.#owners) {
      Promise.try(tell, owner).catch((error) =>
        console.error(`[${owner.name}] ${news} handling failed`, stackOf(error)),
      );
    }
  }

  async #release(owner: BackgroundOwner): Promise<void> {
    if (owner.release) await this.#inTurn(owner, () => owner.release?.());
  }

  #inTurn(owner: BackgroundOwner, work: () => unknown): Promise<unknown> {
    const turn = (this.#turns.get(owner) ?? Promise.resolve()).then(work);
    this.#turns.set(
      owner,
      turn.catch(() => {}),
    );
    return turn;
  }
}
