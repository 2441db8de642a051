import { Readable } from 'node:stream';
import type {
  S3ClientResolvedConfig,
  ServiceInputTypes,
  ServiceOutputTypes,
  UploadPartCommand,
} from '@aws-sdk/client-s3';
import type { Command, DeserializeHandlerOutput, HttpRequest } from '@smithy/types';
import type { LastingClient } from '../../../connections/index.ts';
import { fitForStreaming, type SignedRequest, toSignedRequest } from '../../../transfers/index.ts';
import type { Carriage } from '../carriage.ts';
import { readingOf } from '../relay.ts';
import { sharedBy } from '../sharedByRun.ts';

/**
 * Sends a part of an object on past the clients, but with their signatures, as they take twice the time. Answers the ETag of the
 * part; nothing where they are needed after all, with their retries and errors. Only they can give AWS the checksum that it wants.
 */
export async function relayPastClients(
  carriage: Carriage,
  range: string,
  commandFor: (body: Readable) => UploadPartCommand,
): Promise<string | undefined> {
  const { run, source } = carriage;
  const { client } = run.destination;
  const { relayThreads } = sharedBy(run);
  if (!client.config.isCustomEndpoint || !relayThreads.isUsable) return undefined;
  const part = commandFor(Readable.from([]));
  fitForStreaming(part);
  const [get, put] = await Promise.all([
    sign(run.source.client, readingOf(carriage, range)),
    sign(client, part),
  ]);
  return await relayThreads.relay({ get, put, eTag: source.ETag, length: part.input.ContentLength! });
}

/** What a client would send. */
async function sign<Input extends ServiceInputTypes, Output extends ServiceOutputTypes>(
  client: LastingClient,
  command: Command<ServiceInputTypes, Input, ServiceOutputTypes, Output, S3ClientResolvedConfig>,
): Promise<SignedRequest> {
  let signed: SignedRequest | undefined;
  // In the place of the client's own request handler.
  command.middlewareStack.add(
    () => async (args) => {
      signed = toSignedRequest(args.request as HttpRequest);
      const response = { statusCode: 200, headers: {}, body: Readable.from([]) };
      return { response } as DeserializeHandlerOutput<Output>;
    },
    { name: 'corvaneSign', step: 'deserialize', priority: 'low' },
  );
  await client.sendMade(async () => command);
  return signed!;
}
