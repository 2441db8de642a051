import { createHash, randomUUID } from 'node:crypto';
import { mkdirSync, renameSync } from 'node:fs';
import { join } from 'node:path';
import type { CrossProfileSyncRelationship } from '@corvane/bridge/cross-profile/syncRelationship.ts';
import type { CrossProfileLocation } from '@corvane/bridge/cross-profile/transferJob.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { KeptLines } from '../../jobs/index.ts';
import { compareKeys } from '../../s3/listing/compareKeys.ts';

/** The two sides of a key when a run last found them alike, or was about to make them so. Times are in milliseconds. */
export interface InStep {
  /** Its ETag; empty where the run was still to copy it. */
  source: string;
  /** When it was written. */
  written: number;
  destination: string;
  /** When what the run was to replace was written. */
  replaced?: number | undefined;
}

type Line = [key: string, source: string, written: number, destination: string, replaced?: number];

/** In lines: a file is written so much at a time. */
const portion = 10_000;

type Places = Pick<CrossProfileSyncRelationship, 'source' | 'destination'>;

/** The same for every relationship between the same two places. */
function nameOfPlaces({ source, destination }: Places): string {
  const places = [source, destination].map(({ accountId, bucket, prefix }: CrossProfileLocation) => [
    accountId,
    bucket,
    prefix,
  ]);
  return createHash('sha256').update(JSON.stringify(places)).digest('hex').slice(0, 32);
}

/**
 * What the last run between two places has left there, in the order of the keys. It is kept by the places, so a relationship that
 * is made anew knows it, too. `orReview`: before the first run it is what the user was last shown of that, so that nothing else is
 * replaced.
 */
export class LastInStep implements AsyncDisposable {
  readonly #path: string;
  readonly #reviewPath: string;
  readonly #lines: AsyncGenerator<Line>;
  #next: Line | undefined;
  /** Whether there was such a run or review, and all that it has noted can be read. */
  isKnown: boolean;

  constructor(userDataFolder: string, places: Places, { orReview = false } = {}) {
    const path = join(userDataFolder, 'sync-states', nameOfPlaces(places));
    this.#path = `${path}.ndjson`;
    this.#reviewPath = `${path}.reviewed.ndjson`;
    const run = new KeptLines<Line>(this.#path);
    const file = orReview && !run.exist() ? new KeptLines<Line>(this.#reviewPath) : run;
    this.isKnown = file.exist();
    this.#lines = linesOf(file);
  }

  /** What is known of a key. They must be asked for in their order. */
  async find(key: string): Promise<InStep | undefined> {
    try {
      while (this.isKnown && (!this.#next || compareKeys(this.#next[0], key) < 0)) {
        const { value, done } = await this.#lines.next();
        if (done) return undefined;
        this.#next = value;
      }
    } catch (error) {
      console.error('[syncs] What the last run has left is not known', messageOf(error));
      this.isKnown = false;
    }
    if (!this.isKnown || this.#next?.[0] !== key) return undefined;
    const [, source, written, destination, replaced] = this.#next;
    return { source, written, destination, replaced };
  }

  /** Begins to note what the run now finds and leaves. */
  write(): InStepWriter {
    return new InStepWriter(this.#path);
  }

  /** Begins to note what the user gets to see of the first run. */
  writeReview(): InStepWriter {
    return new InStepWriter(this.#reviewPath);
  }

  async [Symbol.asyncDispose](): Promise<void> {
    await this.#lines.return(undefined);
  }
}

async function* linesOf(file: KeptLines<Line>): AsyncGenerator<Line> {
  for await (const { rows } of file.read(0)) yield* rows;
}

/** Takes the place of what was noted before once it is whole. Without it a run goes on: the next one knows less. */
export class InStepWriter implements Disposable {
  readonly #path: string;
  readonly #part: string;
  readonly #file: KeptLines<Line>;
  #place = 0;
  #waiting: Line[] = [];
  #isFailed = false;

  constructor(path: string) {
    this.#path = path;
    this.#part = `${path}.${randomUUID()}.part`;
    this.#file = new KeptLines(this.#part);
  }

  add(key: string, { source, written, destination, replaced }: InStep): void {
    if (this.#isFailed) return;
    const line: Line = [key, source, written, destination];
    if (replaced !== undefined) line.push(replaced);
    this.#waiting.push(line);
    if (this.#waiting.length >= portion) this.#flush();
  }

  finish(): void {
    this.#flush();
    this.#try(() => renameSync(this.#part, this.#path));
  }

  [Symbol.dispose](): void {
    this.#file.remove();
  }

  #flush(): void {
    this.#try(() => {
      if (this.#place === 0) mkdirSync(join(this.#path, '..'), { recursive: true });
      this.#place = this.#file.add(this.#waiting, this.#place);
      this.#waiting = [];
    });
  }

  #try(work: () => void): void {
    if (this.#isFailed) return;
    try {
      work();
    } catch (error) {
      this.#isFailed = true;
      console.error('[syncs] What a run leaves could not be noted', messageOf(error));
    }
  }
}
