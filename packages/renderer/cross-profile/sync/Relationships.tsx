/*
 * Lists the saved relationships and lets one comparison run at a time. A single compare-and-run
 * hook serves all the cards, and it remembers which relationship was tried last, so progress and
 * problems can be put on the right card.
 */
import type { CrossProfileSyncRelationship } from '@corvane/bridge/cross-profile/syncRelationship.ts';
import { GitCompare } from 'lucide-react';
import { Button } from '../../ui/index.ts';
import { JobList } from '../JobList.tsx';
import { RelationshipCard } from './RelationshipCard.tsx';
import { useCompareAndRun } from './useCompareAndRun.ts';
import { useRelationships } from './useSyncs.ts';

interface Props {
  onNew: () => void;
  onEdit: (relationship: CrossProfileSyncRelationship) => void;
  onStarted: () => void;
}

/** All saved relationships, with what can be done about them. */
export function Relationships({ onNew, onEdit, onStarted }: Props) {
  const reading = useRelationships();
  const { run, isPending, tried } = useCompareAndRun(onStarted);
  return (
    <JobList
      title="Saved relationships"
      description="One-way update preserves destination-only objects. Mirror also removes reviewed destination-only objects."
      label="Relationships"
      reading={reading}
      emptyTitle="No persistent sync relationships yet."
      emptyIcon={<GitCompare />}
      actions={
        <Button variant="outline" size="sm" onClick={onNew}>
          New relationship
        </Button>
      }
    >
      {(relationship) => {
        // The id ties the shared attempt to its card. If A is being compared, A shows the progress
        // and B is merely disabled; if A then fails, the problem appears on A alone, until the
        // remembered attempt changes.
        const { id } = relationship;
        return (
          <RelationshipCard
            key={id}
            relationship={relationship}
            problem={tried?.id === id ? tried.problem : undefined}
            isComparing={isPending && tried?.id === id}
            canRun={!isPending}
            onRun={() => void run(relationship)}
            onEdit={() => onEdit(relationship)}
          />
        );
      }}
    </JobList>
  );
}
