import { Pencil } from 'lucide-react';
import { CardButton } from '../../bucket-settings/index.ts';
import type { PolicyStatement } from './policyText.ts';
import { StatementCard } from './StatementCard.tsx';

interface Props {
  statement: PolicyStatement;
  /** A form is open: what was typed there comes first. */
  isHeld: boolean;
  onEdit: () => void;
  onRemove: () => void;
}

/** One statement of a policy that is composed. */
export function StatementBuilderCard({ statement, isHeld, onEdit, onRemove }: Props) {
  return (
    <StatementCard
      statement={statement}
      shownActions={4}
      actions={
        <>
          <CardButton label="Edit statement" disabled={isHeld} onClick={onEdit}>
            <Pencil aria-hidden />
          </CardButton>
          <CardButton label="Remove statement" disabled={isHeld} onClick={onRemove} />
        </>
      }
    />
  );
}
