import type { S3Client } from '@aws-sdk/client-s3';
import { codedError } from '../../codedError.ts';

/** Refuses a client's commands with an empty key: what they ask for would be done to the bucket itself. */
export function refuseEmptyKeys(client: S3Client): S3Client {
  client.middlewareStack.add(
    (next) => async (args) => {
      if ('Key' in args.input && args.input.Key === '')
        throw codedError('InvalidParameter', 'The key of the object is empty.');
      return await next(args);
    },
    { name: 'corvaneEmptyKeys', step: 'initialize', priority: 'high' },
  );
  return client;
}
