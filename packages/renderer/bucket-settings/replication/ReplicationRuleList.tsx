import type { ReplicationRule } from '@corvane/bridge/bucket-settings/replication.ts';
import { memo } from 'react';
import { type ToastRequest, TooltipProvider } from '../../ui/index.ts';
import { ReplicationRuleCard } from './ReplicationRuleCard.tsx';

interface Props {
  rules: readonly ReplicationRule[];
  /** Answers what the user is told of it. */
  onRemove: (index: number) => Promise<ToastRequest>;
}

/** A card for each rule, in the order of the bucket. There can be 1,000, so they are drawn anew only with other rules. */
export const ReplicationRuleList = memo(function ReplicationRuleList({ rules, onRemove }: Props) {
  return (
    <TooltipProvider>
      <ul className="grid gap-2">
        {rules.map((rule, index) => (
          <ReplicationRuleCard
            // biome-ignore lint/suspicious/noArrayIndexKey: the focus stays at its place when a rule goes
            key={index}
            rule={rule}
            onRemove={() => onRemove(index)}
          />
        ))}
      </ul>
    </TooltipProvider>
  );
});
