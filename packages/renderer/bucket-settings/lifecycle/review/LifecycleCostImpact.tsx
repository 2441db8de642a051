/*
 * Shows the cost preview of a lifecycle change in whatever state its query is: a spinner at first,
 * an alert with a retry when loading fails, then the plan. The query belongs to the caller, so a
 * retry from here also updates what the caller derives from it. `Plan` lists the actions with
 * those of changed rules first, and ends with the plan's own warnings.
 */
import type { LifecycleCostPlan } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import { messageOf } from '../../../answers/messageOf.ts';
import { formatDateTime } from '../../../text/formatDateTime.ts';
import { Alert, NoticeButton, Spinner } from '../../../ui/index.ts';
import type { usePreviewLifecycleCost } from '../usePreviewLifecycleCost.ts';
import { LifecycleCostActionCard } from './LifecycleCostActionCard.tsx';

interface Props {
  preview: ReturnType<typeof usePreviewLifecycleCost>;
  /** The rules whose actions come first. */
  changedIds: ReadonlySet<string>;
}

/** What lifecycle rules would do to the objects that a bucket has, and what that costs. */
export function LifecycleCostImpact({ preview, changedIds }: Props) {
  // False before the plan has arrived and undefined when it names no inventory time; both hide the
  // date.
  const asOf = preview.isSuccess && preview.data.inventoryAsOf;
  return (
    <section aria-label="Lifecycle cost impact" className="grid grid-cols-1 gap-2">
      <div className="flex flex-wrap items-baseline justify-between gap-2">
        <h5 className="font-medium">Cost and eligibility impact</h5>
        {asOf && <span className="text-muted text-xs">Inventory {formatDateTime(asOf)}</span>}
      </div>
      {preview.isPending && (
        <p role="status" className="flex items-center gap-2 text-muted">
          <Spinner />
          Calculating…
        </p>
      )}
      {preview.isLoadingError && (
        <Alert variant="danger">
          {messageOf(preview.error, '')}
          <NoticeButton loading={preview.isFetching} onClick={() => preview.refetch()}>
            Try again
          </NoticeButton>
        </Alert>
      )}
      {preview.isSuccess && <Plan plan={preview.data} changedIds={changedIds} />}
    </section>
  );
}

function Plan({
  plan: { source, actions, warnings },
  changedIds,
}: Pick<Props, 'changedIds'> & { plan: LifecycleCostPlan }) {
  // Ranks 0 and 1 sort ascending, and the stable `toSorted` keeps the plan's order within each
  // group without touching the query's data. If only `Rule 2` has changed, `films`, `Rule 2` rank
  // 1, 0 and swap places. The ids must be spelt as the plan spells them, or a changed rule sinks
  // among the others.
  const rankOf = ({ ruleId }: { ruleId: string }) => (changedIds.has(ruleId) ? 0 : 1);
  // An empty list means that nothing is eligible only when it comes from the inventory; with an
  // unavailable source it means that nothing is known, so the two get different texts.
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
