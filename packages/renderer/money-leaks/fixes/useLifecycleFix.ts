/*
 * Reads what a fix would do to a bucket's lifecycle rules, and applies it. The two steps are tied
 * by the fingerprint: the preview brings it, the apply sends it back as the expected one, and a
 * `LifecycleChanged` failure means that the user has to look again.
 */
import type { FixTarget, MoneyLeakFixPreview } from '@corvane/bridge/money-leaks/requests.ts';
import { RequestFailure } from '../../answers/answerOf.ts';
import { useSettingChange } from '../../bucket-settings/index.ts';
import { useChange, useRead } from '../../requests/index.ts';

/**
 * The bucket comes before the fix so that the shorter key in `touches` can stand for the previews
 * of that bucket, whatever their fix.
 */
const previewKey = ({ bucketName, fix }: FixTarget) => ['moneyLeakFix', bucketName, JSON.stringify(fix)];

/** What a fix would make of the bucket's rules as they are now. */
export function useFixPreview(target: FixTarget) {
  // Both times are 0 so that an earlier answer does not pass for the bucket's present rules.
  return useRead({
    key: previewKey(target),
    request: () => api.moneyLeaksPreviewFix(target),
    reason: 'Could not load lifecycle rules',
    staleTime: 0,
    gcTime: 0,
  });
}

interface Confirmed {
  preview: MoneyLeakFixPreview;
  /** As it was typed, for a rule that deletes everything. */
  confirmWholeBucket: string;
}

/** Adds the rule that was shown. `onChanged` hears that the bucket's rules are others now, and nothing was done. */
export function useApplyFix(target: FixTarget, outcome: { onApplied: () => void; onChanged: () => void }) {
  const { bucketName } = target;
  const apply = useChange({
    // The previewed fix is spread after the target and replaces the target's own, which may have
    // other days.
    request: ({ preview: { fingerprint, fix }, confirmWholeBucket }: Confirmed) =>
      api.moneyLeaksApplyFix({
        ...target,
        fix,
        confirm: true,
        confirmWholeBucket,
        expectedFingerprint: fingerprint,
      }),
    reason: 'Could not save rules',
    touches: () => [
      ['lifecycleRules', bucketName],
      ['moneyLeakFix', bucketName],
    ],
  });
  return useSettingChange(
    async (confirmed: Confirmed) => {
      try {
        const { noop, verified } = await apply(confirmed);
        // Reached for a rule that was there already and for one that S3 does not show yet, too: in
        // both cases the finding counts as dealt with.
        outcome.onApplied();
        if (noop) return { title: 'Nothing left to do', message: 'The bucket has this rule already.' };
        return {
          title: 'Rule added',
          message: verified
            ? `${bucketName} keeps all its other rules.`
            : 'S3 has accepted the rule, but does not show it yet. Look at the lifecycle rules of the bucket in a few minutes.',
        };
      } catch (error) {
        // Only this code is an expected outcome. Other errors are thrown on, to be reported under
        // the title below.
        if (!(error instanceof RequestFailure) || error.code !== 'LifecycleChanged') throw error;
        outcome.onChanged();
        return undefined;
      }
    },
    { title: 'Rule not added', permission: 's3:PutLifecycleConfiguration' },
  );
}
