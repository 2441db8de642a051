import type { LifecycleRule } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import { type ComponentProps, memo } from 'react';
import { TooltipProvider } from '../../../ui/index.ts';
import { RuleCard } from './RuleCard.tsx';

type Props = Pick<ComponentProps<typeof RuleCard>, 'onEdit' | 'onRemove'> & {
  rules: readonly LifecycleRule[];
};

/** The rules of a bucket, in their order. It is drawn anew only with other rules. */
export const RuleList = memo(function RuleList({ rules, ...actions }: Props) {
  return (
    <TooltipProvider>
      <ul className="grid gap-2">
        {rules.map((rule, index) => (
          <RuleCard key={rule.id || index} rule={rule} position={index + 1} {...actions} />
        ))}
      </ul>
    </TooltipProvider>
  );
});
