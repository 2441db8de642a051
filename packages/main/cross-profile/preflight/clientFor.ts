import type { S3Client } from '@aws-sdk/client-s3';

type Command = Parameters<S3Client['send']>[0];

/** Makes of a client one whose requests a signal ends, and that S3 refuses if the bucket is not this owner's. */
export function clientFor(client: S3Client, abortSignal: AbortSignal, owner?: string): S3Client {
  const send = (command: Command) => {
    if (owner) Object.assign(command.input, { ExpectedBucketOwner: owner });
    return client.send(command, { abortSignal });
  };
  return Object.create(client, { send: { value: send } });
}
