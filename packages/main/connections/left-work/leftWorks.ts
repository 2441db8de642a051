import type { HalfDoneWork, LeftWork } from '@corvane/bridge/connections/leftWork.ts';
import { refuseOtherOwner } from '../identity/owner.ts';
import type { SignedInIdentity } from '../identity/signedInIdentity.ts';
import type { BackgroundOwner, BackgroundWork, OwnedWork } from '../logout/backgroundWork.ts';
import { findLastingWork } from '../logout/findLastingWork.ts';

interface LeftWorksOptions {
  work: Pick<BackgroundWork, 'describeWork' | 'listOwned'>;
  identity: Pick<SignedInIdentity, 'currentOwner'>;
  /** Hears of each change. */
  onChange(works: readonly LeftWork[]): void;
}

/** How long changes are gathered before the user is told, in milliseconds. */
const moment = 500;

/** Knows what waits in accounts that the user has left. */
export class LeftWorks implements BackgroundOwner {
  readonly name = 'left work';
  readonly #options: LeftWorksOptions;
  #known: readonly LeftWork[] = [];
  #lastLook: Promise<unknown> = Promise.resolve();
  #nextLook: NodeJS.Timeout | undefined;

  constructor(options: LeftWorksOptions) {
    this.#options = options;
  }

  /** As of the last look. */
  get known(): readonly LeftWork[] {
    return this.#known;
  }

  /** Finds out what waits now. */
  look(): Promise<readonly LeftWork[]> {
    const look = this.#lastLook.then(() => this.#look());
    this.#lastLook = look.catch(() => {});
    return look;
  }

  onIdentityChanged(): void {
    void this.look();
  }

  /** Many may end together, and are counted once. */
  onOwnedChanged(): void {
    this.#nextLook ??= setTimeout(() => {
      this.#nextLook = undefined;
      void this.look();
    }, moment).unref();
  }

  /** What a switch to another account would leave half done; nothing when it leaves nothing so. */
  async findHalfDone(): Promise<HalfDoneWork | undefined> {
    const { work } = this.#options;
    const running = await findLastingWork(() => work.describeWork().filter(({ ifLeft }) => ifLeft));
    if (running.length === 0) return undefined;
    return {
      phrases: [...new Set(running.map(({ phrase }) => phrase))],
      outcomes: [...new Set(running.flatMap(({ ifLeft = [] }) => ifLeft))],
    };
  }

  async #look(): Promise<readonly LeftWork[]> {
    const { work, identity, onChange } = this.#options;
    const owned = await work.listOwned();
    const current = identity.currentOwner();
    const works = groupByOwner(
      owned.filter(({ owner, count }) => count > 0 && refuseOtherOwner(owner, current) !== undefined),
    );
    if (JSON.stringify(works) !== JSON.stringify(this.#known)) {
      this.#known = works;
      onChange(works);
    }
    return works;
  }
}

/** New keys of a profile are no other account to the user. */
function groupByOwner(owned: readonly OwnedWork[]): LeftWork[] {
  const works = new Map<string, LeftWork>();
  for (const { owner, kind, count } of owned) {
    const { endpoint, profileName = null } = owner;
    const name = JSON.stringify([endpoint, profileName]);
    const known = works.get(name) ?? { endpoint, profileName, counts: {} };
    works.set(name, { ...known, counts: { ...known.counts, [kind]: (known.counts[kind] ?? 0) + count } });
  }
  return [...works.values()];
}
