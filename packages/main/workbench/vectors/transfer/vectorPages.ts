import { Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import { ListVectorsCommand, type S3Vectors } from '@aws-sdk/client-s3vectors';
import type { IndexAddress } from '@corvane/bridge/workbench/vectors.ts';
import { addressOf } from '../addressOf.ts';
import { splitPage } from './splitPage.ts';

interface PlaceInIndex {
  segmentCount: number;
  segmentIndex: number;
  nextToken: string | undefined;
}

/**
 * Reads one page of vectors as lines of JSON, in which each character stands for one byte. The client itself would look at each
 * number for longer than the page takes to come.
 */
export async function readVectorPage(
  client: S3Vectors,
  index: IndexAddress,
  place: PlaceInIndex,
  abortSignal: AbortSignal,
): Promise<ReturnType<typeof splitPage>> {
  const command = new ListVectorsCommand({
    ...addressOf(index),
    ...place,
    returnData: true,
    returnMetadata: true,
  });
  let answer = '{}';
  command.middlewareStack.add(
    (next) => async (args) => {
      const reply = await next(args);
      const response = reply.response as { statusCode: number; body: Readable };
      if (response.statusCode === 200) {
        answer = (await buffer(response.body)).toString('latin1');
        response.body = Readable.from([Buffer.from('{}')]);
      }
      return reply;
    },
    // Before the client reads it.
    { step: 'deserialize', priority: 'low' },
  );
  await client.send(command, { abortSignal });

  return splitPage(answer);
}
