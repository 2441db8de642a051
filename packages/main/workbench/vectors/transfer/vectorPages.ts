import { Readable } from 'node:stream';
import { text } from 'node:stream/consumers';
import { ListVectorsCommand, type S3Vectors } from '@aws-sdk/client-s3vectors';
import type { IndexAddress } from '@corvane/bridge/workbench/vectors.ts';
import { addressOf } from '../addressOf.ts';
import { hasLongNumbers, parseForClient, stringifyWhole } from '../longNumbers.ts';
import type { WholeVector } from './vectorLine.ts';

interface Page {
  vectors?: WholeVector[];
  nextToken?: string;
}

interface PlaceInIndex {
  segmentCount: number;
  segmentIndex: number;
  nextToken: string | undefined;
}

/**
 * Reads one page of vectors as lines of JSON. The client itself looks at each number for longer than the page takes to come, and
 * nothing else has a turn meanwhile.
 */
export async function readVectorPage(
  client: S3Vectors,
  index: IndexAddress,
  place: PlaceInIndex,
  abortSignal: AbortSignal,
): Promise<{ lines: string[]; nextToken: string | undefined }> {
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
        answer = await text(response.body);
        response.body = Readable.from([Buffer.from('{}')]);
      }
      return reply;
    },
    // Before the client reads it.
    { step: 'deserialize', priority: 'low' },
  );
  await client.send(command, { abortSignal });

  const read = JSON.parse(answer) as Page;
  const isWhole = !read.vectors?.some(({ metadata }) => hasLongNumbers(metadata));
  const { vectors = [], nextToken } = isWhole ? read : (parseForClient(answer) as Page);
  const write = isWhole ? JSON.stringify : stringifyWhole;
  return { lines: vectors.map(({ key, data, metadata }) => write({ key, data, metadata })), nextToken };
}
