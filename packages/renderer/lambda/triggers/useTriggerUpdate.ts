/*
 * Saves new events, prefix and suffix for one bucket trigger, measured against the trigger as the
 * user saw it. A wanted configuration goes through replaceSeen, which is given the means to send
 * it, to read the trigger again and to describe it. A conflict with other notifications is kept as
 * state for the caller to show, while other errors go on to useSettingChange.
 */
import type { DirectTrigger } from '@corvane/bridge/lambda/triggers.ts';
import { useState } from 'react';
import { RequestFailure } from '../../answers/answerOf.ts';
import { replaceSeen, useSettingChange } from '../../bucket-settings/index.ts';
import { useChange } from '../../requests/index.ts';
import { functionPlaceOf } from '../functionPlace.ts';
import { lambdaNameFromArn } from './arnNames.ts';
import { describeTrigger, readTrigger } from './readTrigger.ts';

type Wanted = Pick<DirectTrigger, 'events' | 'prefix' | 'suffix'>;

/** Changes a trigger of a bucket as the user has seen it. */
export function useTriggerUpdate(bucketName: string, seen: DirectTrigger, onSaved: () => void) {
  /** Which other notifications are in the way. */
  const [conflict, setConflict] = useState('');
  const update = useChange({
    // An empty prefix or suffix goes out as undefined, so no filter is sent as an empty string.
    request: ({ events, prefix, suffix, known }: Wanted & { known: DirectTrigger }) =>
      api.lambdaBuilderUpdateS3TriggerConfig({
        bucketName,
        triggerId: known.id,
        region: functionPlaceOf(known.functionArn).region,
        events,
        prefix: prefix || undefined,
        suffix: suffix || undefined,
        seen: known,
      }),
    reason: 'Failed to update trigger',
    touches: () => [['eventNotifications', bucketName]],
  });
  const saving = useSettingChange(
    async (wanted: Wanted) => {
      if (!seen.id) throw new Error('Trigger ID missing');
      // Cleared before the request, so an old conflict does not stand beside a new attempt.
      setConflict('');
      try {
        const isSaved = await replaceSeen({
          name: `trigger of ${lambdaNameFromArn(seen.functionArn)}`,
          seen,
          send: (known) => update({ ...wanted, known }),
          readAgain: () => readTrigger(bucketName, seen),
          describe: describeTrigger,
        });
        if (!isSaved) return undefined;
      } catch (error) {
        // Only this one refusal is turned into state. Returning undefined then skips both onSaved
        // and the success notice.
        if (!(error instanceof RequestFailure && error.code === 'TRIGGER_CONFLICT')) throw error;
        setConflict(error.message);
        return undefined;
      }
      onSaved();
      return { title: 'Updated', message: 'Trigger configuration updated' };
    },
    { title: 'Failed', permission: 's3:PutBucketNotification' },
  );
  return { ...saving, conflict, clearConflict: () => setConflict('') };
}
