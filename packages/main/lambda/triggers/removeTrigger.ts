/*
 * Removes function notifications from a bucket, by id or by a test that the caller gives. The
 * first try takes out just those. If S3 can't validate the configuration that would be left, the
 * other entries' functions are looked up, and a second try also takes out the entries whose
 * function is gone. The names of these go back to the caller.
 */
import type { LambdaFunctionConfiguration } from '@aws-sdk/client-s3';
import type { DirectTrigger } from '@corvane/bridge/lambda/triggers.ts';
import { editNotifications, readNotifications } from '../../bucket-settings/index.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import type { HeldAws } from '../holdAws.ts';
import { isUnvalidated, refuseChanged, withFunctions } from './changeTriggers.ts';
import { errorText } from './routes/errorText.ts';

type IsEntry = (entry: LambdaFunctionConfiguration) => boolean;

/** Keeps a bucket from calling a function. */
export async function removeTrigger(
  aws: HeldAws,
  {
    bucketName,
    triggerId,
    seen,
  }: { bucketName: string; triggerId: string; seen?: DirectTrigger | undefined },
): Promise<{ removedOrphanTriggerIds?: string[] }> {
  // The test throws when the trigger differs from what the user saw, which stops the removal from
  // within the edit. An id that isn't found matches nothing, and the answer is then the same as
  // after a removal.
  const orphans = await removeFunctionRoutes(aws, bucketName, (entry) => {
    if (entry.Id !== triggerId) return false;
    refuseChanged(entry, seen);
    return true;
  });
  return orphans.length > 0 ? { removedOrphanTriggerIds: orphans } : {};
}

/**
 * Removes notifications of functions. S3 takes no change beside those whose function is gone: these go with them, and the answer
 * names them.
 */
export async function removeFunctionRoutes(
  aws: HeldAws,
  bucketName: string,
  isRemoved: IsEntry,
): Promise<string[]> {
  const remove = (isGone: IsEntry) =>
    editNotifications(aws.s3, bucketName, (found) => {
      const entries = found.LambdaFunctionConfigurations ?? [];
      const rest = entries.filter((entry) => !isRemoved(entry) && !isGone(entry));
      // Equal lengths mean that nothing was dropped, so the object found goes back unchanged.
      return rest.length === entries.length ? found : withFunctions(found, rest);
    });
  try {
    await remove(() => false);
    return [];
  } catch (error) {
    if (!isUnvalidated(error)) throw error;
    // Read anew, because the failed edit hands no configuration back. Entries that are to go
    // anyway need no lookup.
    const { LambdaFunctionConfigurations = [] } = await readNotifications(aws.s3(), bucketName);
    const orphans = await findOrphans(
      aws,
      LambdaFunctionConfigurations.filter((each) => !isRemoved(each)),
    );
    // With no gone function to blame, S3's own error tells more.
    if (orphans.length === 0) throw error;
    // Compared by function and not by id, so other notifications of the same gone function go as
    // well.
    await remove((entry) => orphans.some((orphan) => orphan.LambdaFunctionArn === entry.LambdaFunctionArn));
    return orphans.map(triggerName);
  }
}

/** Those notifications whose functions AWS surely no longer has. */
async function findOrphans(aws: HeldAws, entries: readonly LambdaFunctionConfiguration[]) {
  const orphans: LambdaFunctionConfiguration[] = [];
  for (const entry of entries) {
    const { LambdaFunctionArn: FunctionName = '' } = entry;
    // The region is the fourth part of the ARN: 'us-east-1' in arn:aws:lambda:us-east-1:…. The
    // function may be in another account or region than the one held.
    const lambda = await aws.lambda(FunctionName.split(':')[3] || undefined);
    try {
      await lambda.getFunction({ FunctionName });
    } catch (error) {
      // Only this code proves that a function is gone. After a denied or failed lookup the entry
      // might still work, so the whole removal stops before the second edit.
      if (!hasCode(error, 'ResourceNotFoundException')) {
        throw new Error(
          `S3 couldn't validate the bucket's other triggers, and checking ${triggerName(entry)} failed (${errorText(error)}). Nothing was changed.`,
        );
      }
      orphans.push(entry);
    }
  }
  return orphans;
}

/** What a notification is told by. */
export const triggerName = ({ Id, LambdaFunctionArn }: LambdaFunctionConfiguration) =>
  Id || LambdaFunctionArn || 'unknown';
