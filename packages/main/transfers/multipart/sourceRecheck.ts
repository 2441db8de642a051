import type { BigIntStats } from 'node:fs';
import { type FileHandle, stat } from 'node:fs/promises';
import { MultipartSourceChangedError } from './errors.ts';
import { type RunningReading, startReading } from './hashing/hashThreads.ts';
import { type PartPlan, partStart } from './partPlan.ts';
import { type MultipartSourceIdentity, readMultipartSourceIdentity, sameIdentity } from './sourceIdentity.ts';
import type { MultipartTransferController } from './transferController.ts';

interface RecheckedSource {
  path: string;
  /** The parts are read through it. */
  file: FileHandle;
  /** The caller opened the file: what lies at its path by now does not matter. */
  isPinned: boolean;
  /** What the first reading found. */
  identity: MultipartSourceIdentity;
  controller: MultipartTransferController;
}

/**
 * The second reading of a source, which proves that all parts come from one version of the file.
 *
 * It follows the parts, so that it is almost done when the last one is: a region is read only after its part has been
 * sent. So each part was read between two readings that found the same bytes. What changes a region after that shows in
 * the file's times, of which a program can set back one, but not the other: then all of the file is read once more.
 */
export class SourceRecheck {
  readonly #source: RecheckedSource;
  readonly #plan: PartPlan;
  readonly #before: BigIntStats;
  readonly #reading: RunningReading;
  readonly #sent = new Set<number>();
  /** All parts before this one have been sent. */
  #firstMissing = 1;

  private constructor(source: RecheckedSource, plan: PartPlan, before: BigIntStats) {
    this.#source = source;
    this.#plan = plan;
    this.#before = before;
    const reading = { fd: source.file.fd, length: plan.size, upTo: 0 };
    this.#reading = startReading(reading, source.controller.signal);
    // Who waits for the result hears of a failure; until then it must not end the program.
    this.#reading.digests.catch(() => {});
  }

  static async start(source: RecheckedSource, plan: PartPlan): Promise<SourceRecheck> {
    return new SourceRecheck(source, plan, await source.file.stat({ bigint: true }));
  }

  partSent(number: number): void {
    this.#sent.add(number);
    while (this.#sent.delete(this.#firstMissing)) this.#firstMissing++;
    this.#reading.proceed(Math.min(this.#plan.size, partStart(this.#plan, this.#firstMissing)));
  }

  /** To be called when all parts have been sent. Throws when the file is no longer the same. */
  async finish(): Promise<void> {
    const { path, file, isPinned, identity, controller } = this.#source;
    const { length, sha256 } = await this.#reading.digests;
    const now = await (isPinned ? file.stat({ bigint: true }) : stat(path, { bigint: true }));
    const isSame = sameIdentity(identity, { size: length, sha256 }) && Number(now.size) === identity.size;
    if (!isSame) throw new MultipartSourceChangedError();
    if (isUntouched(this.#before, now)) return;
    const again = await readMultipartSourceIdentity(path, controller, isPinned ? file : undefined);
    if (!sameIdentity(identity, again)) throw new MultipartSourceChangedError();
  }

  /** Settles when nothing reads the file any more. */
  async end(): Promise<void> {
    this.#reading.stop();
    await this.#reading.digests.catch(() => {});
  }
}

function isUntouched(before: BigIntStats, now: BigIntStats): boolean {
  const fields = ['dev', 'ino', 'size', 'mtimeNs', 'ctimeNs'] as const;
  return fields.every((field) => before[field] === now[field]);
}
