/*
 * Reads the diagnosis of a distribution, applies a chosen fix and reports the outcome in a toast.
 * The caller hands back the fix with the diagnosis it came from, so the ETag and fingerprint sent
 * are the ones that were on screen. A billed and an unbilled fix send the same request, but the
 * billed one passes a review first.
 */
import type { SiteDiagnosis, SiteFix } from '@corvane/bridge/delivery/siteDoctor.ts';
import { useState } from 'react';
import { RequestFailure } from '../../../answers/answerOf.ts';
import { messageOf } from '../../../answers/messageOf.ts';
import { ReviewDeclined, useChange, useRead, useSingleFlight } from '../../../requests/index.ts';
import { useToast } from '../../../ui/index.ts';
import { touchedByDistributions } from '../useDistributions.ts';

interface Chosen {
  diagnosis: SiteDiagnosis;
  fix: SiteFix;
}

/** What is wrong with a site, and its fixes, of which one is applied at a time. */
export function useSiteDoctor(distributionId: string) {
  const { push } = useToast();
  // With both times at zero, an answer is stale at once and is not kept for later, so opening the
  // dialog again diagnoses afresh.
  const reading = useRead({
    key: ['cloudFront', 'siteDoctor', distributionId],
    request: () => api.cloudFrontDoctorDiagnose({ distributionId }),
    reason: 'Diagnosis failed',
    isGlobal: true,
    staleTime: 0,
    gcTime: 0,
  });
  const change = {
    request: ({ diagnosis: { eTag }, fix: { id: fixId, fingerprint } }: Chosen) =>
      api.cloudFrontDoctorApplyFix({ distributionId, fixId, eTag, fingerprint, confirm: true }),
    reason: 'Unknown error',
    // With these the diagnosis is made again, also after a fix that has only come half way.
    touches: () => [...touchedByDistributions(), ['bucketPolicy'], ['publicAccessBlock']],
  };
  const apply = useChange(change);
  const applyBilled = useChange({
    ...change,
    name: 'Site fix',
    // `billable` is sure to be set here, because `run` takes this way only for a fix that has it.
    review: ({ fix }: Chosen) => ({
      operation: fix.billable!,
      region: 'global',
      resource: `cloudfront://${distributionId}`,
      permissions: fix.permissions,
      details: [fix.summary, ...fix.warnings],
    }),
  });

  // Keeps the last id after a run ends. The return value hides it unless a run is pending.
  const [applying, setApplying] = useState<string>();
  const { run, isPending } = useSingleFlight(async (chosen: Chosen) => {
    const { id, title, billable } = chosen.fix;
    setApplying(id);
    try {
      // Both changes exist at each render, since hooks may not depend on a condition. The choice
      // is made only here.
      await (billable ? applyBilled : apply)(chosen);
      push({
        variant: 'success',
        title: 'Fix applied',
        message: `${title}. CloudFront may take a few minutes to deploy distribution changes.`,
      });
    } catch (error) {
      // Saying no is not a failure, so it ends without a toast.
      if (error instanceof ReviewDeclined) return;
      // The configuration is no longer the one that was previewed. Only the title differs from
      // other failures.
      const isStale = error instanceof RequestFailure && error.code === 'STALE_PREVIEW';
      const message = messageOf(error, 'Unknown error');
      push({ variant: 'error', title: isStale ? 'Configuration changed' : 'Fix failed', message });
    }
  });
  return { reading, apply: run, applying: isPending ? applying : undefined };
}
