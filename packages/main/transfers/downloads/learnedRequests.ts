import { GetObjectCommand } from '@aws-sdk/client-s3';
import { type HttpRequest, type SelectedHttpAuthScheme, SMITHY_CONTEXT_KEY } from '@smithy/types';
import { addressOf, type BucketAddress, pathOf } from '../bucketAddress.ts';
import type { DownloadTarget, S3Sender } from './downloadOptions.ts';
import type { SignedRequest } from './receiving/messages.ts';
import { toSignedRequest } from './signedRequest.ts';

/** Of the SDK's successes in a row, this many are waited for at most before it is followed again. */
const mostLessons = 1000;

/**
 * Makes requests for the objects of a bucket like the last one with which the SDK got one there, for a tenth of the work.
 * They go to the same server, with the same keys.
 */
export class LearnedRequests {
  #learned: { address: BucketAddress; scheme: SelectedHttpAuthScheme } | undefined;
  #lessons = 1;
  #lessonsLeft = 1;
  /** Settles when the SDK has had its first answer. */
  readonly #begun = Promise.withResolvers<void>();
  #isBeginning = false;

  /** Sends what `send` does, and learns from what succeeds. */
  watch(send: S3Sender): S3Sender {
    return (command, options) => {
      if (command instanceof GetObjectCommand) this.#learnFrom(command);
      return send(command, options);
    };
  }

  /**
   * For a whole object, or a range of it as HTTP writes that. Answers nothing while there is nothing to go by. Of those who ask
   * first, all but one wait for what that one finds.
   */
  async make(
    { key, eTag }: Pick<DownloadTarget, 'key' | 'eTag'>,
    range?: string,
  ): Promise<SignedRequest | undefined> {
    if (this.#isBeginning) await this.#begun.promise;
    this.#isBeginning = true;
    if (!this.#learned) return undefined;
    const { address, scheme } = this.#learned;
    const headers = {
      ...address.request.headers,
      ...(eTag && { 'if-match': eTag }),
      ...(range && { range }),
    };
    const request = { ...address.request, path: pathOf(address, key), headers };
    const { signer, identity, httpAuthOption } = scheme;
    const signed = await signer.sign(request, identity, httpAuthOption.signingProperties ?? {});
    return toSignedRequest(signed as HttpRequest);
  }

  /** To be called at the end of whatever was done without its help: maybe the SDK was not asked at all. */
  endWaiting(): void {
    this.#begun.resolve();
  }

  /** One of the learned requests has brought what it should. */
  succeeded(): void {
    this.#lessons = 1;
  }

  /**
   * One has not, for whatever reason. Keys may have run out, so the SDK has to show the way again. Where that does not
   * help, it is asked ever less often.
   */
  failed(): void {
    if (!this.#learned) return;
    this.#learned = undefined;
    this.#lessonsLeft = this.#lessons;
    this.#lessons = Math.min(this.#lessons * 2, mostLessons);
  }

  #learnFrom(command: GetObjectCommand): void {
    command.middlewareStack.add(
      (next, context) => async (args) => {
        const address = addressOf(args.request as HttpRequest, command.input.Key!, context.endpointV2);
        const result = await next(args);
        const scheme = context[SMITHY_CONTEXT_KEY]?.selectedHttpAuthScheme;
        this.#lessonsLeft--;
        if (address && scheme && this.#lessonsLeft <= 0) this.#learned = { address, scheme };
        this.#begun.resolve();
        return result;
      },
      // Without a name, so that several can learn from one command.
      { step: 'finalizeRequest', priority: 'high' },
    );
  }
}
