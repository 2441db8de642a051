/*
 * Wraps an S3 client so that each command sent through the wrapper raises a counter picked by the
 * command's class name. The counts object belongs to the caller and is changed in place, before
 * the request goes out, so failed requests count too.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import type { DriveCounters } from '@corvane/bridge/native-drive/driveCounters.ts';

type RequestCounts = Pick<
  DriveCounters,
  'listRequests' | 'getRequests' | 'putRequests' | 'deleteRequests' | 'headRequests'
>;

/**
 * Commands that match no pattern are sent uncounted.
 */
const counterOf: [start: RegExp, counter: keyof RequestCounts][] = [
  [/^ListObjects/, 'listRequests'],
  [/^HeadObject/, 'headRequests'],
  [/^GetObjectCommand/, 'getRequests'],
  [/^(PutObjectCommand|CopyObject|CreateMultipart|UploadPart|CompleteMultipart)/, 'putRequests'],
  [/^DeleteObjects?Command/, 'deleteRequests'],
];

/** The same client, whose requests are counted. */
export function countingClient(client: S3Client, counts: RequestCounts): S3Client {
  const send = (command: object, ...rest: unknown[]) => {
    const counter = counterOf.find(([start]) => start.test(command.constructor.name))?.[1];
    if (counter) counts[counter]++;
    return (client.send as (...args: unknown[]) => unknown)(command, ...rest);
  };
  // Everything except `send` is inherited from the original client, which itself stays uncounted.
  return Object.create(client, { send: { value: send } });
}
