import { HeadBucketCommand } from '@aws-sdk/client-s3';
import type { Side } from '../transferRun.ts';

/**
 * What the storage's own clock showed at a moment of this computer's, at the latest: only that tells which objects were written
 * since. Both are in milliseconds. Where the storage does not tell the time, they are the same.
 */
export async function timeAtStorage({ client, location }: Side, moment: number): Promise<number> {
  let time = moment;
  const look = new HeadBucketCommand({ Bucket: location.bucket });
  look.middlewareStack.add(
    (next) => async (args) => {
      const asked = Date.now();
      const reply = await next(args);
      const told = Date.parse((reply.response as { headers: Record<string, string> }).headers.date ?? '');
      // It tells the second that had begun.
      if (!Number.isNaN(told)) time = moment + told + 1000 - asked;
      return reply;
    },
    { name: 'corvaneReadTime', step: 'deserialize', priority: 'low' },
  );
  // A refusal tells the time, too.
  await client.send(look).catch(() => {});
  return time;
}
