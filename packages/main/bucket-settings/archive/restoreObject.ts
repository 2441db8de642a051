import { RestoreObjectCommand, type RestoreObjectCommandInput, type S3Client } from '@aws-sdk/client-s3';
import { hasCode, httpStatusOf, isOffline } from '../../errors/awsErrors.ts';

/**
 * Asks S3 to restore an archived object, which takes it minutes to hours. An object that is restored already stays so for
 * longer.
 */
export async function restoreObject(
  client: S3Client,
  input: RestoreObjectCommandInput,
): Promise<'initiated' | 'already-restored'> {
  const command = new RestoreObjectCommand(input);
  const failures: unknown[] = [];
  command.middlewareStack.add(
    (next) => (args) =>
      next(args).catch((error) => {
        failures.push(error);
        throw error;
      }),
    // Behind the client's own repetition, whose every try comes by here.
    { step: 'finalizeRequest', priority: 'low' },
  );
  try {
    const { $metadata } = await client.send(command);
    return $metadata.httpStatusCode === 200 ? 'already-restored' : 'initiated';
  } catch (error) {
    const isUnderWay = hasCode(error, 'RestoreAlreadyInProgress');
    if (isUnderWay && failures.slice(0, -1).some(mayHaveBegun)) return 'initiated';
    throw error;
  }
}

/** Whether only the answer may have been lost. What is too much for S3 at the moment, it refuses with 503. */
function mayHaveBegun(error: unknown): boolean {
  const status = httpStatusOf(error);
  return status === undefined ? !isOffline(error) : status >= 500 && status !== 503;
}
