import { ListBucketsCommand, type S3Client } from '@aws-sdk/client-s3';
import { areKeysRefused, hasCode, httpStatusOf, isExpiredSignIn } from '../../errors/awsErrors.ts';

/**
 * Lets a client of a compatible endpoint fail with the true reason where its keys are refused. The answer to a HEAD request has
 * no words, so that a mistyped secret would look like a missing permission. Changes nothing for AWS, where no such keys get in.
 */
export function explainBareRefusals(client: S3Client): S3Client {
  if (!client.config.isCustomEndpoint) return client;
  let areKeysKnown = false;
  client.middlewareStack.add(
    (next, { commandName = '' }) =>
      async (call) => {
        try {
          return await next(call);
        } catch (error) {
          const isBare = httpStatusOf(error) === 403 && commandName.startsWith('Head');
          if (!isBare || areKeysKnown) throw error;
          const refusal = await findRefusal(client);
          if (areKeysRefused(refusal) || isExpiredSignIn(refusal) || hasCode(refusal, 'RequestTimeTooSkewed'))
            throw refusal;
          // Whoever may not list buckets is known all the same.
          areKeysKnown = refusal === undefined || httpStatusOf(refusal) !== undefined;
          throw error;
        }
      },
    { name: 'corvaneBareRefusals', step: 'initialize', override: true },
  );
  return client;
}

async function findRefusal(client: S3Client): Promise<unknown> {
  try {
    await client.send(new ListBucketsCommand(), { abortSignal: AbortSignal.timeout(10_000) });
    return undefined;
  } catch (error) {
    return error;
  }
}
