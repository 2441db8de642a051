import type { DirectTrigger } from '@corvane/bridge/lambda/triggers.ts';
import { replaceSeen, useSettingChange } from '../../bucket-settings/index.ts';
import { useChange } from '../../requests/index.ts';
import type { ToastRequest } from '../../ui/index.ts';
import { functionPlaceOf } from '../functionPlace.ts';
import { lambdaNameFromArn } from './arnNames.ts';
import { describeTrigger, readTrigger } from './readTrigger.ts';

interface Options {
  onRemoved?: () => void;
  /** What the user is told once it is gone. */
  removed?: ToastRequest;
  /** Heads the notice when it was refused. */
  refused?: string;
}

/** Removes a trigger of a bucket as the user has seen it, and leaves its function. */
export function useTriggerRemoval(
  bucketName: string,
  {
    onRemoved,
    removed = { title: 'Deleted', message: 'Trigger removed from bucket' },
    refused = 'Failed',
  }: Options,
) {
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
      onRemoved?.();
      if (orphans.length === 0) return removed;
      const message = `Trigger removed. S3 also required removing ${orphans.length} trigger(s) whose Lambda function no longer exists: ${orphans.join(', ')}.`;
      return { ...removed, message };
    },
    { title: refused, permission: 's3:PutBucketNotification' },
  );
}
