import type { DirectTrigger } from '@corvane/bridge/lambda/triggers.ts';
import { answerOf } from '../../answers/answerOf.ts';
import { functionPlaceOf } from '../functionPlace.ts';
import { lambdaNameFromArn } from './arnNames.ts';

/** What a bucket has made of a trigger that the user has seen. */
export async function readTrigger(bucketName: string, seen: DirectTrigger): Promise<DirectTrigger> {
  const { region } = functionPlaceOf(seen.functionArn);
  const asked = api.lambdaBuilderGetS3NotificationConfig({ bucketName, region });
  const { lambdaTriggers } = await answerOf(asked, 'Failed to fetch triggers');
  const found = lambdaTriggers.find(({ id }) => id === seen.id);
  if (!found) throw new Error('Trigger not found');
  return found;
}

/** Says in lines what a trigger does. */
export function describeTrigger({ functionArn, events, prefix, suffix }: DirectTrigger): string {
  return [
    `Function: ${lambdaNameFromArn(functionArn)}`,
    `Events: ${events.join(', ')}`,
    ...(prefix ? [`Prefix: ${prefix}`] : []),
    ...(suffix ? [`Suffix: ${suffix}`] : []),
  ].join('\n');
}
