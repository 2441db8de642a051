import { readFileSync } from 'node:fs';
import { GetObjectCommand, ListObjectsV2Command, ListObjectVersionsCommand } from '@aws-sdk/client-s3';
import type { LocalAws } from '../aws/index.ts';
import type { Computer } from './computer.ts';
import { idOf, startOf } from './contents.ts';
import type { Journal } from './journal.ts';

const prefix = 'copy/';
/** These change something or fetch content. */
const transfers = /^(Put|Copy|Delete|Create|Upload|Complete|GetObject$)/;

export interface TrialParts {
  /** Of others who change the bucket. */
  others?: readonly Journal[];
  areKilled?: boolean;
  /** Keys of objects whose writers may not have heard that they were written, and so take newer ones for those of others. */
  unanswered?: Set<string>;
}

/** Two computers and the bucket that they share, once both come to rest. */
export class Trial {
  readonly #aws: LocalAws;
  readonly #computers: readonly Computer[];
  readonly #journals: readonly Journal[];
  readonly #areKilled: boolean;
  readonly #unanswered: Set<string>;

  constructor(
    aws: LocalAws,
    computers: readonly Computer[],
    { others = [], areKilled = false, unanswered = new Set() }: TrialParts,
  ) {
    this.#unanswered = unanswered;
    this.#areKilled = areKilled;
    this.#aws = aws;
    this.#computers = computers;
    this.#journals = [...computers.map(({ journal }) => journal), ...others];
  }

  /** Lets both sync in turn until each has what the other has. */
  async rest(): Promise<void> {
    for (const { operation = '', key = '', status } of this.#aws.requests())
      if (transfers.test(operation) && (!status || this.#areKilled)) this.#unanswered.add(key.normalize());
    this.#aws.reset();
    for (const computer of this.#computers) {
      await computer.idle();
      if (computer.sync.profile.excludePatterns.length > 0)
        await computer.editProfile({ excludePatterns: [] });
    }
    for (let round = 0; round < 3; round++) await this.#syncAll();
  }

  async #syncAll(): Promise<void> {
    for (const computer of this.#computers) {
      await computer.push();
      await computer.idle();
      await computer.pull();
    }
  }

  /** Answers all that is wrong. To be called at rest. */
  async findFaults(): Promise<string[]> {
    const begun = this.#aws.requests().length;
    await this.#syncAll();
    const keysInConflict = [...this.#inConflict].map((relPath) => prefix + relPath);
    const needless = this.#aws
      .requests()
      .slice(begun)
      .filter(
        ({ operation = '', key = '' }) =>
          transfers.test(operation) && !keysInConflict.includes(key.normalize()),
      )
      .map(({ operation, key }) => `${operation} ${key} at rest`);
    const places = [...this.#computers.map(filesOf), await this.#objects()];
    return [
      ...needless,
      ...this.#damaged(places),
      ...(await this.#lost(places)),
      ...this.#differing(places),
      ...this.#needlessConflicts(places),
      ...this.#outdated(places),
    ];
  }

  #damaged(places: readonly Map<string, string>[]): string[] {
    return places.flatMap((files, index) =>
      [...files]
        .filter(([, id]) => id.startsWith('damaged'))
        .map(([path, id]) => `${path} at ${this.#nameOf(index)}: ${id}`),
    );
  }

  async #lost(places: readonly Map<string, string>[]): Promise<string[]> {
    const entries = this.#entries;
    const wrote = new Set(entries.flatMap((entry) => ('wrote' in entry ? entry.wrote : [])));
    const inBucket = new Set(entries.flatMap((entry) => ('inBucket' in entry ? entry.inBucket : [])));
    const gaveUp = new Set(entries.flatMap((entry) => ('gaveUp' in entry ? entry.gaveUp : [])));
    const found = new Set(places.flatMap((files) => [...files.values()]));
    // What the bucket had is not safe on a computer alone, unless its user is asked about it.
    const safe = new Set([...places.at(-1)!.values(), ...this.#disputed(places)]);
    const missing = wrote.difference(found).union(inBucket.difference(safe)).difference(gaveUp);
    const earlier = missing.size > 0 ? await this.#findEarlierVersions() : [];
    return [...missing.difference(new Set(earlier))].map((id) => `${id} is lost`);
  }

  /** Texts of files that are in conflict with their objects. */
  #disputed(places: readonly Map<string, string>[]): string[] {
    return this.#computers.flatMap(({ conflicts }, index) =>
      conflicts.flatMap(({ relPath, kind }) =>
        kind === 'multi-device' ? (places[index]!.get(relPath) ?? []) : [],
      ),
    );
  }

  #differing(places: readonly Map<string, string>[]): string[] {
    const open = this.#inConflict;
    // What was moved to a place that is in conflict stays at its former place, too, until that is decided.
    const undecided = new Set(places.flatMap((files) => [...open].map((relPath) => files.get(relPath))));
    const paths = new Set(places.flatMap((files) => [...files.keys()]));
    return [...paths].flatMap((path) => {
      const found = places.map((files) => files.get(path));
      // A version that was brought back to one place alone stays there until somebody changes the file.
      const isMeant = found.some((id) => id && (this.#restored.has(id) || undecided.has(id)));
      return isMeant || open.has(path) || new Set(found).size === 1
        ? []
        : `${path} differs: ${found.join(', ')}`;
    });
  }

  /** Conflicts in which one side has what the other was made from, or the same. */
  #needlessConflicts(places: readonly Map<string, string>[]): string[] {
    const written = new Map(
      this.#entries.flatMap((entry) => ('wrote' in entry ? [[entry.wrote, entry]] : [])),
    );
    const isMadeFrom = (id: string, other: string, relPath: string) => {
      let earlier: string | undefined = id;
      while (earlier && earlier !== other) {
        const entry = written.get(earlier);
        earlier = entry?.at === relPath ? entry.over : undefined;
      }
      return earlier === other;
    };
    return this.#computers.flatMap(({ name, conflicts }, index) =>
      conflicts.flatMap(({ relPath, kind }) => {
        const [here, there] = [places[index]!.get(relPath), places.at(-1)!.get(relPath)];
        if (kind !== 'multi-device' || !here || !there || this.#unanswered.has(prefix + relPath)) return [];
        if ([here, there].some((id) => this.#placed.has(id))) return [];
        const isNeedless = isMadeFrom(here, there, relPath) || isMadeFrom(there, here, relPath);
        return isNeedless ? `${name} has a needless conflict about ${relPath}: ${here}, ${there}` : [];
      }),
    );
  }

  /** Files that are as they were before somebody wrote them anew. */
  #outdated(places: readonly Map<string, string>[]): string[] {
    // Otherwise what was deleted comes back, as it was in the bucket.
    if (this.#computers.some(({ sync }) => !sync.profile.deleteRemoteOnLocalDelete)) return [];
    if (this.#forgotten.length > 0) return [];
    const files = places.at(-1)!;
    return this.#entries.flatMap((entry) => {
      if (!('wrote' in entry) || !entry.over || this.#placed.has(entry.over)) return [];
      const { wrote, over, at } = entry;
      const isBack = files.get(at) === over && !this.#inConflict.has(at);
      return isBack ? `${at} is ${over} again, after ${wrote}` : [];
    });
  }

  get #entries() {
    return this.#journals.flatMap((journal) => journal.read());
  }

  get #inConflict(): ReadonlySet<string> {
    return new Set(this.#computers.flatMap(({ conflicts }) => conflicts.map(({ relPath }) => relPath)));
  }

  /** What came to its place otherwise than by writing. */
  get #placed(): ReadonlySet<string> {
    const moved = this.#entries.flatMap((entry) => ('moved' in entry ? entry.moved : []));
    return new Set([...moved, ...this.#restored, ...this.#forgotten]);
  }

  get #forgotten(): string[] {
    return this.#entries.flatMap((entry) => ('forgot' in entry ? entry.forgot : []));
  }

  get #restored(): ReadonlySet<string> {
    return new Set(this.#entries.flatMap((entry) => ('restored' in entry ? entry.restored : [])));
  }

  /** Whoever brings a version back gives up the newer ones, which the bucket keeps. */
  async #findEarlierVersions(): Promise<string[]> {
    const client = this.#aws.client();
    const places = this.#entries.flatMap((entry) => ('restored' in entry ? prefix + entry.at : []));
    const { Versions = [] } = await client.send(new ListObjectVersionsCommand({ Bucket: 'photos' }));
    const found = Versions.filter(({ Key }) => places.includes(Key!.normalize())).map(
      async ({ Key, VersionId }) => {
        const { Body } = await client.send(new GetObjectCommand({ Bucket: 'photos', Key, VersionId }));
        return startOf(Buffer.from(await Body!.transformToByteArray()));
      },
    );
    return await Promise.all(found);
  }

  #nameOf = (index: number) => this.#computers[index]?.name ?? 'the bucket';

  async #objects(): Promise<Map<string, string>> {
    const client = this.#aws.client();
    const { Contents = [] } = await client.send(
      new ListObjectsV2Command({ Bucket: 'photos', Prefix: prefix }),
    );
    const found = Contents.filter(({ Key }) => !Key!.endsWith('/')).map(async ({ Key }) => {
      const { Body } = await client.send(new GetObjectCommand({ Bucket: 'photos', Key }));
      const bytes = Buffer.from(await Body!.transformToByteArray());
      return [Key!.slice(prefix.length).normalize(), describe(bytes)] as const;
    });
    return new Map(await Promise.all(found));
  }
}

function filesOf({ user }: Computer): Map<string, string> {
  return new Map([...user.files()].map(([relPath, path]) => [relPath, describe(readFileSync(path))]));
}

const describe = (bytes: Buffer) =>
  idOf(bytes) ?? `damaged (${bytes.length} bytes: ${bytes.toString('latin1', 0, 40)})`;
