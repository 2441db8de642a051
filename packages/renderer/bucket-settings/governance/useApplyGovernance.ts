/*
 * Sends one governance change for many objects, and describes it for the review beforehand. The
 * change goes through useChange, which is given the request, the review text and the cached reads
 * that the change affects. The request runs inside follow, which supplies the run id that is sent
 * along and by which progress is counted. The kind of change decides three things in parallel,
 * namely the call, the review and the reads touched, so a new kind has to be added to each.
 */
import type { GovernanceTarget } from '@corvane/bridge/bucket-settings/governance.ts';
import type { BillableOperationRequest } from '../../cost/index.ts';
import { useChange } from '../../requests/index.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import { useCountedRun } from '../bulk/useCountedRun.ts';
import { newestVersionKeys } from '../newestVersionKeys.ts';
import { formatRetainUntil } from './formatRetainUntil.ts';
import type { GovernanceChange } from './governanceForm.ts';

interface Run {
  bucketName: string;
  /**
   * Each one carries the version and the ETag seen at the inspection, which is what a changed
   * object is recognized by.
   */
  targets: GovernanceTarget[];
  change: GovernanceChange;
}

/** Changes each object after the review, if it is still the one that was inspected. `done` is how far a long run is. */
export function useApplyGovernance() {
  const { done, follow } = useCountedRun();
  const apply = useChange({
    request: (run: Run) => follow((runId) => send(run, runId)),
    reason: 'The server gave no reason.',
    name: 'Bulk governance',
    // Described from the same run that is sent, so the number of objects and the bucket in the
    // review are those of the request.
    review: ({ bucketName, targets, change }) => ({
      operation: 's3-object-mutation',
      resource: `s3://${bucketName} (${pluralizeCount(targets.length, 'object')})`,
      ...scopeOf(change, targets.length),
    }),
    // A rewrite makes new objects, with a new date and possibly a new version, so the listing is
    // out of date as well. A hold or a retention leaves the listing as it is and shows only in the
    // details of an object.
    touches: ({ bucketName, change }) =>
      change.kind === 'metadata'
        ? [['bucketObjects', bucketName], ...newestVersionKeys({ bucketName })]
        : [['objectMetadata', bucketName]],
  });
  return { done, apply };
}

/**
 * What is left of the run besides the change is the bucket and the targets, and goes into each
 * call unaltered.
 */
function send({ change, ...objects }: Run, runId: string) {
  const { applyMetadata, setLegalHold, setRetention } = api.bulkObjectGovernance;
  const run = { ...objects, runId, confirm: true };
  switch (change.kind) {
    case 'metadata':
      return applyMetadata({ ...run, patch: change.patch });
    case 'legal-hold':
      return setLegalHold({ ...run, status: change.status });
    // The end is sent in UTC. toISOString throws on an invalid date, which cannot come from
    // readForm, as it refuses a date that is not in the future.
    case 'retention':
      return setRetention({
        ...run,
        mode: change.mode,
        retainUntilDate: change.until.toISOString(),
        bypassGovernanceRetention: change.bypassGovernance,
      });
  }
}

/** What the review says of a change besides its place. */
function scopeOf(
  change: GovernanceChange,
  count: number,
): Pick<BillableOperationRequest, 'usage' | 'permissions' | 'details'> {
  // For 50 objects a rewrite is announced as 100 requests, a hold or a retention as 50.
  switch (change.kind) {
    case 'metadata': {
      const verb = change.patch.mode === 'merge' ? 'Merge' : 'Replace';
      return {
        // Each object is looked at, and copied.
        usage: { requestCount: 2 * count },
        permissions: ['s3:GetObject', 's3:PutObject'],
        details: [`${verb} metadata using conditional self-copy.`],
      };
    }
    case 'legal-hold':
      return {
        usage: { requestCount: count },
        permissions: ['s3:PutObjectLegalHold'],
        details: [`Set legal hold ${change.status}.`],
      };
    case 'retention':
      return {
        usage: { requestCount: count },
        permissions: [
          's3:PutObjectRetention',
          ...(change.bypassGovernance ? ['s3:BypassGovernanceRetention'] : []),
        ],
        details: [`Set ${change.mode} retention until ${formatRetainUntil(change.until)}.`],
      };
  }
}
