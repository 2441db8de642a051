import type { Journal } from '../sync-trials/journal.ts';
import type { FoundText, Places } from './places.ts';

/** What becomes of texts. Places are named as in `FoundText`. */
export type Entry =
  | { wrote: string; at: string }
  /** Somebody is about to lose this one at a place, and has agreed to that. */
  | { leaves: string; at: string; by: string }
  /** It is needed nowhere any more. */
  | { gaveUp: string; by: string }
  /** From now on an earlier version of its object will do. */
  | { hid: string; by: string }
  /** The same text is still needed at another place. */
  | { stays: string; at: string }
  /** Nothing came of what somebody was about to do. */
  | { keeps: string }
  /** Until `spares` follows: what somebody writes at these places, they do not need. */
  | { dooms: readonly string[]; by: string }
  | { spares: string }
  /** Until `parts` follows: what is given up in one of these folders is so in the other. */
  | { links: readonly [string, string]; by: string }
  | { parts: string }
  /** The program has named this local file of an object to its user. */
  | { names: string };

/** What somebody gives up, as text its ids. */
export interface GivenUp {
  /** Nothing was done after all. */
  keep(): void;
  toString(): string;
}

/** Who has written what, and what they have given up. Several programs write to it at once. */
export class Ledger {
  readonly #journal: Journal<Entry>;
  readonly #places: Places;

  constructor(journal: Journal<Entry>, places: Places) {
    this.#journal = journal;
    this.#places = places;
  }

  add(entry: Entry): void {
    this.#journal.add(entry);
  }

  /** Notes a text that was written since `begun`, which was the number of entries then. */
  wrote(id: string, at: string, begun = this.length): void {
    const entries = this.#journal.read();
    const wasDoomed = doomedIn(entries, begun).some((place) => lies(at, place));
    this.add({ wrote: id, at });
    if (wasDoomed) this.add({ gaveUp: id, by: id });
  }

  get length(): number {
    return this.#journal.read().length;
  }

  /** Lets what is doomed by one thing be so by another one. */
  handOver(from: string, to: string): void {
    const entry = this.#journal.read().findLast((entry) => 'dooms' in entry && entry.by === from);
    if (entry) this.add({ ...entry, by: to } as Entry);
    this.add({ spares: from });
  }

  /** Whether something was noted of that. */
  knows(by: string): boolean {
    return this.#journal.read().some((entry) => 'by' in entry && entry.by === by);
  }

  /** What is in a folder goes with it, but not what is elsewhere, too. */
  async loseFolder(folder: string): Promise<void> {
    const [inside, outside] = partition(await this.see(), ({ at }) => at.startsWith(folder));
    const others = new Set(outside.map(({ id }) => id));
    for (const { id } of inside) if (!others.has(id)) this.add({ gaveUp: id, by: folder });
  }

  /** Lets hold again what somebody had agreed to when there were so many entries. */
  async reviveAgreements(length: number): Promise<void> {
    const then = this.#journal.read().slice(0, length);
    const over = new Set(
      then.flatMap((entry) => ('spares' in entry ? entry.spares : 'parts' in entry ? entry.parts : [])),
    );
    const revived = then.filter((entry) => ('dooms' in entry || 'links' in entry) && !over.has(entry.by));
    for (const entry of revived) this.add(entry);
    const doomed = revived.flatMap((entry) => ('dooms' in entry ? entry.dooms : []));
    await this.giveUp(({ at }) => doomed.some((place) => lies(at, place)));
  }

  /** All texts that somebody can see now. */
  async see(): Promise<FoundText[]> {
    return await this.#places.see([...namedIn(this.#journal.read())]);
  }

  /** Gives up texts at their places, until `keep` is called. One that is elsewhere, too, is still needed there. */
  async giveUp(isMeant: (text: FoundText) => boolean): Promise<GivenUp> {
    const begun = this.length;
    const found = await this.see();
    return this.#leave(found.filter(isMeant), { found, begun }, 'gaveUp');
  }

  /** Lets earlier versions do for texts that somebody hides at these places. */
  async hide(texts: readonly FoundText[]): Promise<GivenUp> {
    const begun = this.length;
    return this.#leave(texts, { found: await this.see(), begun }, 'hid');
  }

  /** `begun` was the number of entries before the look that has `found` all texts. */
  #leave(
    gone: readonly FoundText[],
    { found, begun }: { found: readonly FoundText[]; begun: number },
    how: 'gaveUp' | 'hid',
  ): GivenUp {
    const by = crypto.randomUUID();
    for (const { id, at } of gone) this.add({ leaves: id, at, by });
    const entries = this.#journal.read();
    const doomed = doomedIn(entries, entries.length);
    const links = linksIn(entries, begun);
    const leaving = leavingIn(entries);
    // They come and go with their objects.
    const named = namedIn(entries);
    const ids = [...new Set(gone.map(({ id }) => id))];
    for (const id of ids) {
      const related = new Set(
        gone.filter((text) => text.id === id).flatMap(({ at }) => [...relatives(at, links)]),
      );
      // There it goes, too, but maybe later.
      for (const at of related) this.add({ leaves: id, at, by });
      const other = found.find(
        (text) =>
          text.id === id &&
          !related.has(text.at) &&
          !named.has(text.at) &&
          !leaving.has(`${id} ${text.at}`) &&
          !doomed.some((place) => lies(text.at, place)),
      );
      this.add(other ? { stays: id, at: other.at } : ({ [how]: id, by } as Entry));
    }
    return { keep: () => this.add({ keeps: by }), toString: () => ids.join(', ') || 'nothing' };
  }

  /** Forgets what a program was about to lose that is started anew. */
  spareDeletions(): void {
    for (const entry of this.#journal.read())
      if ('dooms' in entry && entry.by.startsWith('deletion')) this.add({ spares: entry.by });
  }

  /** Answers the texts that are gone although somebody needs them. */
  async findLost(): Promise<string[]> {
    const entries = this.#journal.read();
    const needed = new Set(entries.flatMap((entry) => ('wrote' in entry ? entry.wrote : [])));
    const hidden = new Set<string>();
    const kept = keptIn(entries);
    for (const entry of entries) {
      if ('gaveUp' in entry && !kept.has(entry.by)) needed.delete(entry.gaveUp);
      if ('hid' in entry && !kept.has(entry.by)) hidden.add(entry.hid);
    }
    for (const { id } of await this.see()) needed.delete(id);
    for (const { id } of await this.#places.seeVersions()) if (hidden.has(id)) needed.delete(id);
    return [...needed];
  }

  historyOf(id: string): string[] {
    const lines = this.#journal.read().map((entry) => JSON.stringify(entry));
    return lines.filter((line) => line.includes(`"${id}"`));
  }
}

function partition<Item>(items: readonly Item[], isMeant: (item: Item) => boolean): [Item[], Item[]] {
  return [items.filter(isMeant), items.filter((item) => !isMeant(item))];
}

/** Whether a place is another one, or in that folder. */
export const lies = (at: string, place: string) =>
  at === place || (place.endsWith('/') && at.startsWith(place));

/** Places that were doomed at an entry or since. */
function doomedIn(entries: readonly Entry[], since: number): readonly string[] {
  const doomed = new Map<string, readonly string[]>();
  for (const [index, entry] of entries.entries()) {
    if ('dooms' in entry) doomed.set(entry.by, entry.dooms);
    if ('spares' in entry && index < since) doomed.delete(entry.spares);
  }
  return [...doomed.values()].flat();
}

const namedIn = (entries: readonly Entry[]): ReadonlySet<string> =>
  new Set(entries.flatMap((entry) => ('names' in entry ? entry.names : [])));

/** Folders that were linked at an entry or since. */
function linksIn(entries: readonly Entry[], since: number): readonly (readonly [string, string])[] {
  const links = new Map<string, readonly [string, string]>();
  for (const [index, entry] of entries.entries()) {
    if ('links' in entry) links.set(entry.by, entry.links);
    if ('parts' in entry && index < since) links.delete(entry.parts);
  }
  return [...links.values()];
}

function leavingIn(entries: readonly Entry[]): ReadonlySet<string> {
  const kept = keptIn(entries);
  return new Set(
    entries.flatMap((entry) =>
      'leaves' in entry && !kept.has(entry.by) ? `${entry.leaves} ${entry.at}` : [],
    ),
  );
}

const keptIn = (entries: readonly Entry[]) =>
  new Set(entries.flatMap((entry) => ('keeps' in entry ? entry.keeps : [])));

/** A place, and those that links lead to from it. */
function relatives(at: string, links: readonly (readonly [string, string])[]): Set<string> {
  const found = new Set([at]);
  for (const place of found) {
    for (const [one, other] of links) {
      if (place.startsWith(one)) found.add(other + place.slice(one.length));
      if (place.startsWith(other)) found.add(one + place.slice(other.length));
      // They lead round and round where one folder is in the other.
      if (found.size > 50) return found;
    }
  }
  return found;
}
