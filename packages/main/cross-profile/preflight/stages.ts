import { unlessAborted } from '../../async/unlessAborted.ts';
import { extractAwsErrorCode } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';

const timeoutMessage =
  'Permission preflight timed out after 30 seconds. Check profile authentication, network access, bucket region, and endpoint settings, then retry.';

/** Runs the steps of a preflight until its time is up or somebody stops it. */
export class Stages {
  readonly signal: AbortSignal;
  readonly #deadline: AbortSignal;
  readonly #end: number;

  constructor(stop?: AbortSignal, milliseconds = 30_000) {
    this.#deadline = AbortSignal.timeout(milliseconds);
    this.#end = performance.now() + milliseconds;
    this.signal = stop ? AbortSignal.any([this.#deadline, stop]) : this.#deadline;
  }

  /** Milliseconds until the time is up. */
  get timeLeft(): number {
    return this.#end - performance.now();
  }

  /** Fails with the name of the step before the reason. */
  async run<Result>(stage: string, work: () => Promise<Result>): Promise<Result> {
    const began = performance.now();
    try {
      this.signal.throwIfAborted();
      return await unlessAborted(this.signal, work());
    } catch (error) {
      if (!this.#deadline.aborted) {
        const reason = messageOf(error) || extractAwsErrorCode(error);
        throw new Error(`${stage}: ${reason}`, { cause: error });
      }
      const elapsed = Math.round(performance.now() - began);
      throw new Error(`${timeoutMessage} Stalled stage: ${stage} (${elapsed} ms).`);
    }
  }
}
