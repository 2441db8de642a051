import type { RestorePlan } from '@corvane/bridge/history/restore.ts';
import type { Moment } from '@corvane/bridge/history/timeTravel.ts';
import { useState } from 'react';
import { newestVersionKeys } from '../../bucket-settings/index.ts';
import { useChange, useRead } from '../../requests/index.ts';
import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';

const placeOf = ({ bucketName, prefix = '', timestamp }: Moment) =>
  `s3://${bucketName}/${prefix} @ ${timestamp}`;

/** What brings a scope back to a moment. Each visit reads it anew, and nothing else does: the user is reviewing it. */
export function useRestorePlan(moment: Moment) {
  const [visit] = useState(() => crypto.randomUUID());
  return useRead({
    key: ['restorePlan', moment, visit],
    request: () => api.timeTravelPlanRestore(moment),
    reason: 'Plan unavailable',
    staleTime: 0,
    gcTime: 0,
    retries: 0,
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
  });
}

/** How many versions a drill looks at. */
export const drillSampleSize = 20;

/** Looks whether the versions that a restore needs can be copied. */
export function useRecoveryDrill() {
  return useChange({
    request: (moment: Moment) => api.timeTravelRunRecoveryDrill({ ...moment, sampleSize: drillSampleSize }),
    reason: 'Recovery drill failed.',
    name: 'Recovery drill',
    review: (moment) => ({
      operation: 's3-recovery-drill',
      resource: placeOf(moment),
      usage: { objectCount: drillSampleSize },
      details: [
        `Checks up to ${drillSampleSize} historical object version(s) without restoring them.`,
        'The version-history scan can issue additional paginated S3 requests.',
      ],
    }),
  });
}

interface Execution {
  moment: Moment;
  plan: RestorePlan;
  /** Called once the user has accepted what it costs and needs. */
  onStart: () => void;
}

/** Does all that a plan names, as it was reviewed. */
export function useExecuteRestore() {
  return useChange({
    request: ({ moment: { bucketName }, plan: { planId }, onStart }: Execution) => {
      onStart();
      return api.timeTravelExecuteRestore({ bucketName, planId, confirm: true });
    },
    reason: 'The restore could not run.',
    name: 'Point-in-time restore',
    review: ({ moment, plan }) => ({
      operation: 's3-copy',
      resource: placeOf(moment),
      usage: { objectCount: plan.restoreCount + plan.deleteCount },
      permissions: [
        's3:GetObjectVersion',
        's3:PutObject',
        ...(plan.deleteCount > 0 ? ['s3:DeleteObject'] : []),
      ],
      details: [
        `Restores ${formatCount(plan.restoreCount)} planned object version(s).`,
        'Each restored historical version becomes a new latest version.',
        ...(plan.deleteCount > 0 ? [`Marks ${pluralizeCount(plan.deleteCount, 'object')} as deleted.`] : []),
      ],
    }),
    touches: ({ moment: { bucketName } }) => [
      ['bucketObjects', bucketName],
      ...newestVersionKeys({ bucketName }),
    ],
  });
}
