import type { S3Client } from '@aws-sdk/client-s3';
import { codedError } from '../../errors/codedError.ts';
import { isKey } from '../../requests/inputs.ts';

/**
 * Refuses a client's commands with an empty key: what they ask for would be done to the bucket itself. So would it be with
 * an empty list, which the client takes for a text.
 */
export function refuseEmptyKeys(client: S3Client): S3Client {
  client.middlewareStack.add(
    (next) => async (args) => {
      if ('Key' in args.input && !isKey(args.input.Key))
        throw codedError('InvalidParameter', 'The key of the object is empty.');
      return await next(args);
    },
    { name: 'corvaneEmptyKeys', step: 'initialize', priority: 'high' },
  );
  return client;
}
