/*
 * Takes a relationship from comparison through review to a started run. The plan from the
 * comparison decides whether the run may start, and reviewOf turns it into the question that is
 * asked before the start request. What went wrong is kept in one state beside the relationship's
 * id, so that the caller can show it where it belongs.
 */
import type {
  CrossProfileSyncPlan,
  CrossProfileSyncRelationship,
} from '@corvane/bridge/cross-profile/syncRelationship.ts';
import { useState } from 'react';
import { messageOf } from '../../answers/messageOf.ts';
import type { BillableOperationRequest } from '../../cost/index.ts';
import { useIsClosed } from '../../hooks/useIsClosed.ts';
import { ReviewDeclined, useChange, useSingleFlight } from '../../requests/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { useToast } from '../../ui/index.ts';
import { billingOf } from '../billingOf.ts';
import { nameProfiles } from '../nameProfiles.ts';
import { describeDeletionLimits, nameDeletions } from './describeDeletions.ts';
import { describeEdits } from './describeEdits.ts';
import { relationshipsKey, syncRunsKey } from './useSyncs.ts';

interface Compared {
  relationship: CrossProfileSyncRelationship;
  plan: CrossProfileSyncPlan;
}

/** The last relationship that was to run, and what was in the way. */
interface Tried {
  id: string;
  problem?: { title: string; message: string };
}

/** Compares both sides of a relationship, asks for the review of what is to be done, and starts the run. */
export function useCompareAndRun(onStarted: () => void) {
  const { push } = useToast();
  const [tried, setTried] = useState<Tried>();
  const isClosed = useIsClosed();
  const compare = useChange({
    request: (id: string) => api.crossProfileSyncPreview({ profileId: id }),
    reason: 'Unknown error',
  });
  // The plan is passed along for the review alone; the request itself sends just the id.
  const start = useChange({
    request: ({ relationship }: Compared) => api.crossProfileSyncStart(relationship.id),
    reason: 'Unknown error',
    name: 'Sync',
    review: reviewOf,
    // A started run changes both lists, so the answers under both keys are named here.
    touches: () => [relationshipsKey, syncRunsKey],
  });
  const flight = useSingleFlight(async (relationship: CrossProfileSyncRelationship) => {
    const { id } = relationship;
    // This also clears the problem of an earlier try before the new comparison begins.
    setTried({ id });
    // The title is moved on before each step, so the one catch below can say which step failed.
    let title = 'Comparison failed';
    try {
      const { plan } = await compare(id);
      // Whoever has closed the dialog meanwhile is asked nothing any more.
      if (isClosed()) return;
      title = 'Sync blocked by guardrails';
      // Blockers are thrown to take the same way as a failed request, joined into one message.
      if (!plan.canApply) throw new Error(plan.blockers.join(' '));
      title = 'Sync not started';
      await start({ relationship, plan });
    } catch (error) {
      // Declining the review is a choice and no failure: the try ends without a problem, a toast
      // or onStarted.
      if (!(error instanceof ReviewDeclined))
        setTried({ id, problem: { title, message: messageOf(error, 'Unknown error') } });
      return;
    }
    push({ variant: 'success', title: 'Sync started', message: 'Progress is recorded in run history.' });
    onStarted();
  });
  return { ...flight, tried };
}

/**
 * With 10 new, 2 changed and 3 deleted objects the usage counts 15, and the permission to delete
 * is asked for because 3 is above 0.
 */
function reviewOf({ relationship, plan }: Compared): BillableOperationRequest {
  const { destination, enabled, scheduleMinutes, deletePolicy } = relationship;
  const { copyObjects, updateObjects, deleteObjects } = plan;
  const deletes = deleteObjects > 0;
  const edits = describeEdits(plan);
  return {
    ...billingOf(relationship),
    resource: `s3://${destination.bucket}/${destination.prefix ?? ''}`,
    usage: {
      objectCount: copyObjects + updateObjects + deleteObjects,
      bytes: plan.copyBytes,
      recurringMonthly: enabled,
    },
    details: [
      nameProfiles(relationship),
      `${formatCount(copyObjects)} new and ${formatCount(updateObjects)} changed objects will be copied.`,
      ...(edits ? [edits] : []),
      `${formatCount(deleteObjects)} destination-only objects will be deleted.`,
      ...(deletes ? [nameDeletions(plan), describeDeletionLimits(deletePolicy)] : []),
      enabled
        ? `This relationship is scheduled every ${scheduleMinutes} minutes while Corvane is open.`
        : 'This is a manual run.',
    ],
    permissions: ['s3:ListBucket', 's3:GetObject', 's3:PutObject', ...(deletes ? ['s3:DeleteObject'] : [])],
    ...((deletes || plan.editedObjects) && { isOnlyQuestion: true }),
  };
}
