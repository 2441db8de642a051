import { Readable } from 'node:stream';
import type { S3ClientResolvedConfig, ServiceInputTypes, ServiceOutputTypes } from '@aws-sdk/client-s3';
import type { Command, FinalizeRequestMiddleware, HttpRequest } from '@smithy/types';
import type { LastingClient } from '../../connections/index.ts';
import { fitForStreaming, watchRequest } from '../../transfers/index.ts';

type StreamingCommand<Input extends ServiceInputTypes, Output extends ServiceOutputTypes> = Command<
  ServiceInputTypes,
  Input,
  ServiceOutputTypes,
  Output,
  S3ClientResolvedConfig
>;

/** In milliseconds. */
const longestStandstill = 60_000;

/** S3 refuses smaller pieces, except for the last, where a checksum follows the content. */
const smallestPiece = 64 * 1024;

/** Sends on what one side sends, without keeping it. Each try opens it anew. */
export async function sendStreamed<Input extends ServiceInputTypes, Output extends ServiceOutputTypes>(
  client: LastingClient,
  open: () => Promise<Readable>,
  commandFor: (body: Readable) => StreamingCommand<Input, Output>,
): Promise<Output> {
  let source: Readable | undefined;
  try {
    return await client.sendMade(async () => {
      source?.destroy();
      source = await open();
      const command = commandFor(client.config.isCustomEndpoint ? source : Readable.from(inPieces(source)));
      fitForStreaming(command);
      command.middlewareStack.add(endWith(source), {
        name: 'corvaneEndWithSource',
        step: 'finalizeRequest',
        priority: 'low',
      });
      return command;
    });
  } finally {
    source?.destroy();
  }
}

/** A request would wait for ever for what its source does not send any more. */
function endWith<Input extends object, Output extends object>(
  source: Readable,
): FinalizeRequestMiddleware<Input, Output> {
  return (next) => (args) => {
    watchRequest((args.request as HttpRequest).body, longestStandstill, (request) => {
      source.on('error', (error) => request.destroy(error));
      source.on('close', () => source.readableEnded || request.destroy());
    });
    return next(args);
  };
}

async function* inPieces(source: Readable): AsyncGenerator<Buffer> {
  let pieces: Buffer[] = [];
  let size = 0;
  for await (const piece of source) {
    pieces.push(piece);
    size += piece.length;
    if (size < smallestPiece) continue;
    yield Buffer.concat(pieces);
    pieces = [];
    size = 0;
  }
  if (size) yield Buffer.concat(pieces);
}
