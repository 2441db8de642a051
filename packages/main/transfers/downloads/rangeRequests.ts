import { Readable } from 'node:stream';
import { GetObjectCommand, type GetObjectCommandOutput } from '@aws-sdk/client-s3';
import type { DeserializeHandlerOutput, HttpRequest, HttpResponse } from '@smithy/types';
import type { DownloadOptions, DownloadTarget } from './downloadOptions.ts';
import { LearnedRequests } from './learnedRequests.ts';
import type { Answer, ByteRange } from './receiving/messages.ts';
import type { RangeReceiver } from './receiving/rangeReceiver.ts';
import { toSignedRequest } from './signedRequest.ts';

type Received = Pick<Answer, 'received' | 'waited'>;

/**
 * Asks for ranges of an object, past the SDK's data path but with its signatures, retries and errors. Once it has shown the way,
 * it is only asked when something goes wrong.
 */
export class RangeRequests {
  readonly #target: DownloadTarget;
  readonly #options: Pick<DownloadOptions, 'send' | 'signal'>;
  readonly #receiver: RangeReceiver;
  readonly #learned = new LearnedRequests();
  #output: GetObjectCommandOutput | undefined;

  constructor(
    target: DownloadTarget,
    { send, signal }: Pick<DownloadOptions, 'send' | 'signal'>,
    receiver: RangeReceiver,
  ) {
    this.#target = target;
    this.#options = { send: this.#learned.watch(send), signal };
    this.#receiver = receiver;
  }

  /** What the storage has said of the object. */
  get output(): GetObjectCommandOutput | undefined {
    return this.#output;
  }

  /** Settles when the range is in the file, or the beginning of it. */
  async get(range: ByteRange, place: Promise<number>): Promise<Received> {
    return (this.#output && (await this.#getDirectly(range, place))) || (await this.#getBySdk(range, place));
  }

  async #getDirectly(range: ByteRange, place: Promise<number>): Promise<Received | undefined> {
    const request = await this.#learned.make(this.#target, toHeader(range));
    if (!request) return undefined;
    // Whatever the reason is, the SDK finds it out.
    const answer = await this.#receiver.get({ request, range: { ...range } }, place).catch(() => undefined);
    if (answer?.received) this.#learned.succeeded();
    else this.#learned.failed();
    return answer?.received ? answer : undefined;
  }

  async #getBySdk(range: ByteRange, place: Promise<number>): Promise<Received> {
    const { bucket, key, versionId, eTag } = this.#target;
    const { send, signal } = this.#options;
    let [received, waited] = [0, 0];
    const command = new GetObjectCommand({
      Bucket: bucket,
      Key: key,
      VersionId: versionId,
      IfMatch: eTag,
      Range: toHeader(range),
    });
    // In the place of the client's own request handler.
    command.middlewareStack.add(
      () => async (args) => {
        const request = toSignedRequest(args.request as HttpRequest);
        const answer = await this.#receiver.get({ request, range: { ...range } }, place);
        ({ received, waited } = answer);
        return { response: toResponse(answer) } as DeserializeHandlerOutput<GetObjectCommandOutput>;
      },
      { name: 'corvaneReceiveRange', step: 'deserialize', priority: 'low' },
    );
    this.#output = await send(command, signal && { abortSignal: signal });
    // Empty, but the client takes the request for running until it has been read.
    (this.#output.Body as Readable | undefined)?.resume();
    return { received, waited };
  }
}

function toHeader({ start, end }: ByteRange): string {
  return `bytes=${start}-${end - 1}`;
}

function toResponse({ status, headers, body }: Answer): HttpResponse {
  // Checksums are for bytes that do not pass here.
  const kept = Object.entries(headers).filter(([name]) => !name.startsWith('x-amz-checksum-'));
  return {
    statusCode: status,
    headers: Object.fromEntries(kept),
    body: Readable.from(body ? [Buffer.from(body)] : []),
  };
}
