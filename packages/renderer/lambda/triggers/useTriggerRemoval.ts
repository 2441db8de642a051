import type { DirectTrigger } from '@corvane/bridge/lambda/triggers.ts';
import { replaceSeen, useSettingChange } from '../../bucket-settings/index.ts';
import { useChange } from '../../requests/index.ts';
import { functionPlaceOf } from '../functionPlace.ts';
import { lambdaNameFromArn } from './arnNames.ts';
import { describeTrigger, readTrigger } from './readTrigger.ts';

/** Removes a trigger of a bucket as the user has seen it, and leaves its function. */
export function useTriggerRemoval(bucketName: string, onRemoved: () => void) {
  const remove = useChange({
    request: (trigger: DirectTrigger) =>
      api.lambdaBuilderRemoveS3Trigger({
        bucketName,
        triggerId: trigger.id,
        region: functionPlaceOf(trigger.functionArn).region,
        seen: trigger,
      }),
    reason: 'Failed to delete trigger',
    touches: () => [['eventNotifications', bucketName]],
  });
  return useSettingChange(
    async (trigger: DirectTrigger) => {
      // Nothing would be removed, and that would count as done.
      if (!trigger.id) throw new Error('Trigger ID missing');
      let orphans: string[] = [];
      const isRemoved = await replaceSeen({
        name: `trigger of ${lambdaNameFromArn(trigger.functionArn)}`,
        seen: trigger,
        async send(known) {
          ({ removedOrphanTriggerIds: orphans = [] } = await remove(known));
        },
        readAgain: () => readTrigger(bucketName, trigger),
        describe: describeTrigger,
        action: 'Delete',
      });
      if (!isRemoved) return undefined;
      onRemoved();
      const message =
        orphans.length === 0
          ? 'Trigger removed from bucket'
          : `Trigger removed. S3 also required removing ${orphans.length} trigger(s) whose Lambda function no longer exists: ${orphans.join(', ')}.`;
      return { title: 'Deleted', message };
    },
    { title: 'Failed', permission: 's3:PutBucketNotification' },
  );
}
