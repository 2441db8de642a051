import type { LambdaFunctionConfiguration } from '@aws-sdk/client-s3';
import { editNotifications, readNotifications } from '../../bucket-settings/index.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import type { HeldAws } from '../holdAws.ts';
import { withFunctions } from './changeTriggers.ts';
import { errorText } from './routes/errorText.ts';

interface Trigger {
  bucketName: string;
  triggerId: string;
}

/**
 * Keeps a bucket from calling a function. S3 takes no change beside notifications whose function is gone: those go with it, and
 * are named.
 */
export async function removeTrigger(
  aws: HeldAws,
  { bucketName, triggerId }: Trigger,
): Promise<{ removedOrphanTriggerIds?: string[] }> {
  const remove = (isGone: (entry: LambdaFunctionConfiguration) => boolean) =>
    editNotifications(aws.s3, bucketName, (found) => {
      const entries = found.LambdaFunctionConfigurations ?? [];
      const rest = entries.filter((entry) => entry.Id !== triggerId && !isGone(entry));
      return rest.length === entries.length ? found : withFunctions(found, rest);
    });
  try {
    await remove(() => false);
    return {};
  } catch (error) {
    if (!messageOf(error).includes('Unable to validate')) throw error;
    const orphans = await findOrphans(aws, { bucketName, triggerId });
    if (orphans.length === 0) throw error;
    await remove((entry) => orphans.some((orphan) => orphan.LambdaFunctionArn === entry.LambdaFunctionArn));
    return { removedOrphanTriggerIds: orphans.map(nameOf) };
  }
}

/** The other notifications whose functions AWS surely no longer has. */
async function findOrphans(aws: HeldAws, { bucketName, triggerId }: Trigger) {
  const { LambdaFunctionConfigurations: entries = [] } = await readNotifications(aws.s3(), bucketName);
  const orphans: LambdaFunctionConfiguration[] = [];
  for (const entry of entries.filter(({ Id }) => Id !== triggerId)) {
    const { LambdaFunctionArn: FunctionName = '' } = entry;
    const lambda = await aws.lambda(FunctionName.split(':')[3] || undefined);
    try {
      await lambda.getFunction({ FunctionName });
    } catch (error) {
      if (!hasCode(error, 'ResourceNotFoundException')) {
        throw new Error(
          `S3 couldn't validate the bucket's other triggers, and checking ${nameOf(entry)} failed (${errorText(error)}). Nothing was changed.`,
        );
      }
      orphans.push(entry);
    }
  }
  return orphans;
}

const nameOf = ({ Id, LambdaFunctionArn }: LambdaFunctionConfiguration) =>
  Id || LambdaFunctionArn || 'unknown';
