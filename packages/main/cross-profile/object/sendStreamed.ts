import { createHash } from 'node:crypto';
import { pipeline, type Readable, Transform } from 'node:stream';
import type { S3ClientResolvedConfig, ServiceInputTypes, ServiceOutputTypes } from '@aws-sdk/client-s3';
import type { Command, HttpRequest } from '@smithy/types';
import type { LastingClient } from '../../connections/index.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { fitForStreaming, watchRequest } from '../../transfers/index.ts';

/** In milliseconds. A connection on which nothing moves for longer is given up, and so is one that waits for the source. */
const longestStandstill = 60_000;

/** Makes the request that has this body. */
type CommandFor<Input extends ServiceInputTypes, Output extends ServiceOutputTypes> = (
  body: Readable,
) => Command<ServiceInputTypes, Input, ServiceOutputTypes, Output, S3ClientResolvedConfig>;

/** Servers that protect what they get may take nothing without its MD5. */
const wantMd5 = new WeakSet<LastingClient>();

/**
 * Sends on what the other side sends, without keeping it. Each try opens it anew, and so does the MD5 where a server wants it and
 * the request does not have it.
 */
export async function sendStreamed<
  Input extends ServiceInputTypes & { ContentMD5?: string | undefined },
  Output extends ServiceOutputTypes,
>(
  client: LastingClient,
  open: () => Promise<Readable>,
  commandFor: CommandFor<Input, Output>,
  hasMd5 = false,
): Promise<Output> {
  const md5 = !hasMd5 && wantMd5.has(client) ? await md5Of(await open()) : undefined;
  try {
    return await send(client, open, (body) => {
      const command = commandFor(body);
      if (md5) command.input.ContentMD5 = md5;
      return command;
    });
  } catch (error) {
    const isWanted = client.config.isCustomEndpoint && /content-md5/i.test(messageOf(error));
    if (hasMd5 || md5 || !isWanted) throw error;
    wantMd5.add(client);
    return await sendStreamed(client, open, commandFor);
  }
}

async function md5Of(content: Readable): Promise<string> {
  const hash = createHash('md5');
  for await (const piece of content) hash.update(piece);
  return hash.digest('base64');
}

async function send<Input extends ServiceInputTypes, Output extends ServiceOutputTypes>(
  client: LastingClient,
  open: () => Promise<Readable>,
  commandFor: CommandFor<Input, Output>,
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
