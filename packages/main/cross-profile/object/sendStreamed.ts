import { pipeline, type Readable, Transform } from 'node:stream';
import type { S3ClientResolvedConfig, ServiceInputTypes, ServiceOutputTypes } from '@aws-sdk/client-s3';
import type { Command, HttpRequest } from '@smithy/types';
import type { LastingClient } from '../../connections/index.ts';
import { fitForStreaming, watchRequest } from '../../transfers/index.ts';

/** In milliseconds. A connection on which nothing moves for longer is given up, and so is one that waits for the source. */
const longestStandstill = 60_000;

/** Sends on what the other side sends, without keeping it. Each try opens it anew. */
export async function sendStreamed<Input extends ServiceInputTypes, Output extends ServiceOutputTypes>(
  client: LastingClient,
  open: () => Promise<Readable>,
  commandFor: (
    body: Readable,
  ) => Command<ServiceInputTypes, Input, ServiceOutputTypes, Output, S3ClientResolvedConfig>,
): Promise<Output> {
  return await client.sendMade(async () => {
    const source = await open();
    const command = commandFor(client.config.isCustomEndpoint ? source : inPieces(source));
    fitForStreaming(command);
    command.middlewareStack.add(
      (next) => (args) => {
        watchRequest((args.request as HttpRequest).body, longestStandstill);
        return next(args);
      },
      { name: 'corvaneWatchRequest', step: 'finalizeRequest', priority: 'low' },
    );
    return command;
  });
}

/** S3 refuses pieces of less than 8 KiB, except for the last, where a checksum follows the content. */
const smallestPiece = 64 * 1024;

function inPieces(source: Readable): Readable {
  let waiting: Buffer[] = [];
  let size = 0;
  const takeAll = () => {
    const piece = Buffer.concat(waiting);
    waiting = [];
    size = 0;
    return piece;
  };
  const pieces = new Transform({
    transform(chunk: Buffer, _encoding, done) {
      waiting.push(chunk);
      size += chunk.length;
      done(null, size < smallestPiece ? undefined : takeAll());
    },
    flush: (done) => done(null, size ? takeAll() : undefined),
  });
  // Whoever sends them hears of a failure, too.
  return pipeline(source, pieces, () => {});
}
