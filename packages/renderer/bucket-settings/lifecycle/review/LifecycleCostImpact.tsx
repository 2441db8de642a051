import type { LifecycleCostPlan } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import { Alert } from '../../../ui/index.ts';
import { LifecycleCostActionCard } from './LifecycleCostActionCard.tsx';

interface Props {
  plan: LifecycleCostPlan;
  /** The rules whose actions come first. */
  changedIds: ReadonlySet<string>;
}

/** What lifecycle rules would do to the objects that a bucket has. */
export function LifecycleCostImpact({ plan: { source, actions, warnings }, changedIds }: Props) {
  const rankOf = ({ ruleId }: { ruleId: string }) => (changedIds.has(ruleId) ? 0 : 1);
  return (
    <>
      {source === 'unavailable' && (
        <Alert variant="warning">
          Object-level impact is unavailable. Build or refresh Local Index before treating this change as
          cost-safe.
        </Alert>
      )}
      {actions.length > 0 && (
        <ul
          // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, also by the keys
          tabIndex={0}
          aria-label="Cost of each action"
          className="grid max-h-72 gap-2 overflow-auto"
        >
          {actions
            .toSorted((one, other) => rankOf(one) - rankOf(other))
            .map((action, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: a plan never changes
              <LifecycleCostActionCard key={index} action={action} />
            ))}
        </ul>
      )}
      {!actions.length && source === 'inventory' && (
        <p>No enabled transition or expiration action has currently eligible indexed objects.</p>
      )}
      {warnings.map((warning) => (
        <p key={warning} className="text-muted text-xs">
          {warning}
        </p>
      ))}
    </>
  );
}
