import { isPreconditionFailedError } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { withS3CopyRetry } from '../../s3/copying/copyRetry.ts';
import { conditionToReplace, type WriteCondition, writeOnCondition } from '../../s3/writeOnCondition.ts';
import { isCommitted } from '../transferMark.ts';
import type { Carriage } from './carriage.ts';
import { isAsFound, lookAt } from './lookAt.ts';
import { sharedBy } from './sharedByRun.ts';

/**
 * Sends the request that makes a copy visible, if the destination is still as it was found. A lost answer is settled by looking:
 * nothing is written twice.
 */
export async function commit(
  carriage: Carriage,
  send: (condition: WriteCondition) => Promise<unknown>,
  { isLookedAt = true } = {},
): Promise<void> {
  const { run, destinationKey: key, found, source, token } = carriage;
  const { client, location } = run.destination;
  const place = { client, bucketName: location.bucket, key };
  let mustLook = !isLookedAt && client.config.isCustomEndpoint;
  try {
    await withS3CopyRetry(async () => {
      // Servers other than AWS may overlook the condition.
      if (mustLook) await checkDestination(carriage);
      mustLook = true;
      await writeOnCondition(place, conditionToReplace(found), send, sharedBy(run).refusedConditions);
    });
  } catch (error) {
    run.signal.throwIfAborted();
    const now = await lookAt(run.destination, key).catch(() => {
      throw error;
    });
    if (isCommitted(now, token, source)) return;
    if (!isAsFound(found, now)) throw destinationChanged();
    throw isPreconditionFailedError(error) ? sourceChanged() : error;
  }
}

/** Fails as S3 does for a condition if the destination is not as it was found. */
export async function checkDestination({ run, destinationKey, found }: Carriage): Promise<void> {
  if (isAsFound(found, await lookAt(run.destination, destinationKey))) return;
  throw codedError('PreconditionFailed', 'The destination has been changed since.');
}

export const sourceChanged = () =>
  codedError(
    'SourceChanged',
    'The source changed while it was being copied. Try again to copy it as it is now.',
  );

export const destinationChanged = () =>
  codedError(
    'DestinationChanged',
    'Somebody else has changed the destination meanwhile; it was not overwritten.',
  );
