import type { AuthMode } from '@corvane/bridge/connections/signIn.ts';
import { messageOf } from '../../messageOf.ts';
import { withinTime } from '../../withinTime.ts';
import type { WorkerCredentials } from '../identity/workerCredentials.ts';
import type { SessionCredentials } from '../session/session.ts';
import { stackOf } from './stackOf.ts';

/** How long the end of the program waits for each owner, in milliseconds. */
const longestSuspend = 20_000;

/** Everything that may work in the background for the signed-in user, in the order in which a logout stops it. */
const ownerNames = [
  'staleIndexNotices',
  'downloads',
  'folderSync',
  'uploads',
  'secretScans',
  'indexIngests',
  'mountedDrives',
  'protocolMounts',
  'objectProxies',
  'crossProfile',
  'multiDownloads',
  'folderMoves',
  'editInPlace',
  'nativeDrives',
] as const;

export type OwnerName = (typeof ownerNames)[number];

/** The user whose work is taken up. */
export interface SignedInUser {
  authMode: AuthMode;
  credentials: SessionCredentials;
  /** Where reports about the work go: the address of the account with the makers of the program. */
  email: string | null;
}

/** What one kind of background work does when the session changes. It leaves out what does not concern it. */
export interface BackgroundOwner {
  /** Ends all that runs, for a logout. When something does not stop it fails, or answers so. */
  stop?(): unknown;
  /** Whether anything runs that a logout must not leave behind. */
  isActive?(): boolean;
  /** Lets go of what is kept for the user also while nothing runs, such as watched folders. */
  release?(): unknown;
  /** Takes up the work of the user who has signed in. `release` has ended before, and waits for it afterwards. */
  resume?(user: SignedInUser): unknown;
  /** What runs, in words that a warning can list; nothing when the program may end without a question. */
  describeWork?(): string | undefined;
  /** Stops what runs because the program ends, in such a way that it can go on at the next start. */
  suspend?(): unknown;
  /** Gets what a worker needs that has clients of its own. */
  updateCredentials?(update: WorkerCredentials): unknown;
  /** Hears who is signed in, as a fingerprint; null when nobody is. It may be the same as before. */
  onIdentityChanged?(identity: string | null): unknown;
}

const notResumed: { [Name in OwnerName]?: string } = {
  folderSync: 'resumeFolderSyncProfiles failed',
  uploads: 'resumeAllPendingUploads failed',
};

const notStopped: { [Name in OwnerName]?: string } = { mountedDrives: 'A virtual drive did not stop' };

/** Where background work registers, so that sign-ins and logouts reach all of it without knowing any. */
export class BackgroundWork {
  readonly #owners = new Map<OwnerName, BackgroundOwner>();
  /** The end of each owner's last `release` or `resume`: these never overlap. */
  readonly #turns = new Map<OwnerName, Promise<unknown>>();

  register(name: OwnerName, owner: BackgroundOwner): void {
    this.#owners.set(name, owner);
  }

  /** Stops everything, or only the owners named, then fails with the messages of all that did not stop. */
  async stop(names: readonly OwnerName[] = ownerNames): Promise<void> {
    const owners = this.#inOrder().filter(([name]) => names.includes(name));
    const stops = owners.map(async ([name, owner]) => {
      const answer = (await owner.stop?.()) as { success?: boolean; error?: string } | undefined;
      if (answer?.success === false) {
        throw new Error(answer.error || notStopped[name] || 'Some background work did not stop');
      }
      await this.#release(name, owner);
    });
    const messages = (await Promise.allSettled(stops)).flatMap((stop) =>
      stop.status === 'rejected' ? messageOf(stop.reason) : [],
    );
    if (messages.length > 0) throw new Error(messages.join('; '));
  }

  /** What runs, each kind once, for the warning before the program ends. */
  describeWork(): string[] {
    return [...new Set(this.#inOrder().flatMap(([, owner]) => owner.describeWork?.() ?? []))];
  }

  /** Stops everything because the program ends. What cannot be stopped is logged, and holds up nothing for long. */
  async suspend(): Promise<void> {
    for (const [name, owner] of this.#inOrder()) {
      try {
        await withinTime(Promise.resolve(owner.suspend?.()), longestSuspend, 'It did not stop in time');
      } catch (error) {
        console.warn(`[App] ${name} did not stop before the end`, stackOf(error));
      }
    }
  }

  /** Fails while anything still runs. */
  verifyStopped(): void {
    if (this.#inOrder().some(([, owner]) => owner.isActive?.())) {
      throw new Error('Some background work is still stopping. Please retry logout once it has finished.');
    }
  }

  /** Takes up the work of a user in place of the one before, unless they have gone meanwhile. */
  async resume(user: SignedInUser, isSignedIn: () => boolean): Promise<void> {
    // Side by side, as interrupted uploads take until the last of them is complete.
    await Promise.all(
      this.#inOrder().map(async ([name, owner]) => {
        try {
          await this.#inTurn(name, async () => {
            if (isSignedIn()) await owner.release?.();
            if (isSignedIn()) await owner.resume?.(user);
          });
        } catch (error) {
          console.error(
            `[loginWithCredentials] ${notResumed[name] ?? 'Session resume failed'}`,
            stackOf(error),
          );
        }
      }),
    );
  }

  /** Lets go of what is kept for a user who has signed out. */
  release(): void {
    this.#tell((owner, name) => this.#release(name, owner));
  }

  updateCredentials(update: WorkerCredentials): void {
    this.#tell((owner) => owner.updateCredentials?.(update));
  }

  onIdentityChanged(identity: string | null): void {
    this.#tell((owner) => owner.onIdentityChanged?.(identity));
  }

  /** Waits for nobody. What fails with one owner concerns no other, nor the sign-in. */
  #tell(tell: (owner: BackgroundOwner, name: OwnerName) => unknown): void {
    for (const [name, owner] of this.#inOrder()) {
      Promise.try(tell, owner, name).catch((error) =>
        console.error(`[${name}] identity change handling failed`, stackOf(error)),
      );
    }
  }

  #inOrder(): [OwnerName, BackgroundOwner][] {
    return ownerNames.flatMap((name) => {
      const owner = this.#owners.get(name);
      return owner ? [[name, owner] as [OwnerName, BackgroundOwner]] : [];
    });
  }

  async #release(name: OwnerName, owner: BackgroundOwner): Promise<void> {
    if (owner.release) await this.#inTurn(name, () => owner.release?.());
  }

  #inTurn(name: OwnerName, work: () => unknown): Promise<unknown> {
    const turn = (this.#turns.get(name) ?? Promise.resolve()).then(work);
    this.#turns.set(
      name,
      turn.catch(() => {}),
    );
    return turn;
  }
}
