import { Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import type { S3Control } from '@aws-sdk/client-s3-control';
import { lookAtReply } from '../../s3/settings/refuseReply.ts';

/** What the entries of lists are called, which have no names of their own once they were read. */
const entryNames = ['Arn', 'Region'];

/**
 * Looks at what comes back for a dashboard. The returned function tells what the client has left out of it: AWS may know more
 * than the client does, and what is written back replaces all.
 */
export function findUnknownPart(control: S3Control): (configuration: object | null) => string | undefined {
  let reply = '';
  control.middlewareStack.use(
    lookAtReply(async (response) => {
      const body = await buffer(response.body);
      reply = body.toString();
      response.body = Readable.from(body);
    }),
  );
  return (configuration) => {
    const known = new Set([...entryNames, ...namesIn(configuration)]);
    const values = reply.matchAll(/<([\w-]+)>[^<]+<\/\1>/g);
    return values.map(([, name = '']) => name).find((name) => !known.has(name));
  };
}

function namesIn(value: unknown): string[] {
  if (typeof value !== 'object' || value === null) return [];
  return [...Object.keys(value), ...Object.values(value).flatMap(namesIn)];
}
