import type { S3Client } from '@aws-sdk/client-s3';

/** Lets the requester pay for a command on a bucket whose charges the user has accepted; tells whether it did. */
export function applyRequesterPayer(input: object, acceptedBuckets: ReadonlySet<string>): boolean {
  const command: { Bucket?: unknown; RequestPayer?: unknown } = input;
  if (typeof command.Bucket !== 'string' || !acceptedBuckets.has(command.Bucket)) return false;
  if (command.RequestPayer) return false;
  command.RequestPayer = 'requester';
  return true;
}

/** Does so for every command of a client, with the buckets as they are at that moment. */
export function attachRequesterPaysMiddleware(
  client: S3Client,
  acceptedBuckets: ReadonlySet<string>,
): S3Client {
  client.middlewareStack.add(
    (next) => (args) => {
      applyRequesterPayer(args.input, acceptedBuckets);
      return next(args);
    },
    { name: 'mireloRequesterPays', step: 'initialize', priority: 'high' },
  );
  return client;
}
