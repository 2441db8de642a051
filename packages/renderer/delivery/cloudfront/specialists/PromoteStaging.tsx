/*
 * Takes the ID of a staging distribution, shows it beside the production one, and sends the
 * promotion only after a second button press. The trimmed text feeds the request, the review and
 * the warning alike, so all of them name the same source. `useChange` joins the request to its
 * review and the cached answers it makes old; `useSingleFlight` wraps that with the toasts and the
 * pending state that locks the field.
 */
import { useState } from 'react';
import { messageOf } from '../../../answers/messageOf.ts';
import { ReviewDeclined, useChange, useSingleFlight } from '../../../requests/index.ts';
import { Button, InlineNotice, NoticeButton, TextField, useToast } from '../../../ui/index.ts';
import { touchedByDistributions } from '../useDistributions.ts';

/** Gives a distribution what was tried out on its staging distribution. */
export function PromoteStaging({ distributionId }: { distributionId: string }) {
  const { push } = useToast();
  const [text, setText] = useState('');
  const [isReviewing, setReviewing] = useState(false);
  // Derived on each render, so ' E2 ' counts as 'E2', and blanks alone count as empty, which keeps
  // the review button disabled.
  const staging = text.trim();
  const promote = useChange({
    request: () =>
      api.promoteCloudFrontStagingDistribution({
        primaryDistributionId: distributionId,
        stagingDistributionId: staging,
        confirm: true,
      }),
    reason: 'Unknown error',
    touches: touchedByDistributions,
    name: 'Staging promotion',
    review: () => ({
      operation: 'cloudfront-function-change',
      region: 'global',
      resource: `cloudfront://${distributionId} <- ${staging}`,
      permissions: ['cloudfront:UpdateDistribution'],
      details: [
        'Copies the staging configuration to production and disables the continuous deployment policy.',
      ],
    }),
  });
  const { run, isPending } = useSingleFlight(async () => {
    try {
      await promote();
      push({
        variant: 'success',
        title: 'Staging configuration promoted',
        message: 'CloudFront is deploying the production configuration.',
      });
    } catch (error) {
      // A declined review is no failure: it leaves without a toast and before
      // `setReviewing(false)`, so the warning stays open and can be confirmed again.
      if (error instanceof ReviewDeclined) return;
      const message = messageOf(error, 'Unknown error');
      push({ variant: 'error', title: 'Staging promotion failed', message });
    }
    // Reached after a success and after a reported failure, so another attempt has to begin with
    // the review button. The typed ID is kept.
    setReviewing(false);
  });
  return (
    <section aria-labelledby="promote-staging" className="flex min-w-0 flex-col gap-3">
      <h4 id="promote-staging" className="font-medium">
        Promote staging configuration
      </h4>
      <TextField
        label="Staging distribution"
        aria-label="CloudFront staging distribution ID"
        placeholder="Staging distribution ID"
        hint={`Promotion copies the staging configuration to ${distributionId}, disables the continuous deployment policy, and returns traffic to production.`}
        disabled={isPending}
        value={text}
        onChange={(next) => {
          setText(next);
          // An edit closes the warning, so the ID that gets confirmed is one that was shown after
          // the last change.
          setReviewing(false);
        }}
      />
      {isReviewing ? (
        <InlineNotice variant="warning">
          Promote <strong>{staging}</strong> to production <strong>{distributionId}</strong>.
          <NoticeButton variant="destructive" loading={isPending} onClick={run}>
            Confirm staging promotion
          </NoticeButton>
        </InlineNotice>
      ) : (
        <Button
          variant="outline"
          size="sm"
          className="self-start"
          disabled={!staging || staging === distributionId}
          onClick={() => setReviewing(true)}
        >
          Review promotion
        </Button>
      )}
    </section>
  );
}
