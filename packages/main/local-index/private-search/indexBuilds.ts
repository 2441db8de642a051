import {
  type PrivateIndexOutcome,
  type PrivateIndexProgress,
  privateSearchRequests,
} from '@corvane/bridge/local-index/privateSearch.ts';
import { unlessAborted } from '../../async/unlessAborted.ts';
import {
  type BackgroundOwner,
  type LastingSignIn,
  lastingClient,
  type RunningWork,
  SignInRuns,
} from '../../connections/index.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { readText } from '../../objects/index.ts';
import type { IndexPlan } from './indexPlans.ts';
import type { IndexedText } from './wordIndex.ts';

/** Where what was read goes, and who hears of it. */
interface BuildTarget {
  add(text: Omit<IndexedText, 'scope' | 'bucket' | 'searchKey'>): Promise<void>;
  /** Forgets all other objects of the folder. */
  prune(keys: string[]): Promise<void>;
  onProgress(progress: PrivateIndexProgress): void;
}

const mostFailures = 100;

/** The folders that are being indexed. */
export class IndexBuilds extends SignInRuns<IndexPlan> implements BackgroundOwner {
  readonly name = 'private content indexing';
  readonly requests = { build: privateSearchRequests.privateSearchBuild };
  readonly #services: LastingSignIn;

  constructor(services: LastingSignIn) {
    super(services.identity);
    this.#services = services;
  }

  /**
   * Reads the planned objects one after another. One that cannot be read keeps what was known of it. Fails when it is stopped,
   * and leaves what was indexed until then.
   */
  async run(plan: IndexPlan, target: BuildTarget): Promise<PrivateIndexOutcome> {
    const { bucket: bucketName, candidates } = plan;
    const failures: PrivateIndexOutcome['failures'] = [];
    await this.begin(plan, async (signal) => {
      const client = lastingClient(this.#services, { signal, onWaiting() {} });
      for (const [index, { key, size, eTag }] of candidates.entries()) {
        try {
          const { text } = await unlessAborted(signal, readText(client, { bucketName, key }, eTag));
          await target.add({ key, size, eTag, text });
        } catch (error) {
          signal.throwIfAborted();
          failures.push({ key, error: describe(error) });
        }
        const done = index + 1;
        const failed = failures.length;
        target.onProgress({ done, total: candidates.length, indexed: done - failed, failed });
      }
      // Those that have failed are among them.
      await target.prune(candidates.map(({ key }) => key));
    });
    const indexed = candidates.length - failures.length;
    return {
      partial: indexed > 0 && failures.length > 0,
      indexed,
      failed: failures.length,
      failures: failures.slice(0, mostFailures),
    };
  }

  describeWork(): RunningWork | undefined {
    if (!this.isActive()) return undefined;
    const outcome =
      'Files that were indexed for the private search stay so; the others have to be read anew.';
    return { phrase: 'indexings of text files', rank: 8, outcome, ifLeft: outcome };
  }
}

/** The reason with its name, which tells what S3 has decided. */
function describe(error: unknown): string {
  const { name } = Object(error) as { name?: string };
  const message = messageOf(error);
  return name && name !== 'Error' ? `${name}: ${message}` : message;
}
