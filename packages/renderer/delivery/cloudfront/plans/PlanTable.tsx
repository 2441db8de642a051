/*
 * Compares the plans row by row: price, share of the request and transfer allowances used, and
 * whether the usage fits. `PlanTable` only lays out figures that were worked out before: `UseCell`
 * turns a share into a bar and a text, and `FitBadge` turns the verdict into a badge. Nothing is
 * sorted or filtered here, so the rows stand in the order in which the plans are given.
 */
import type { ComparedPlan } from '@corvane/bridge/delivery/plans.ts';
import {
  DataTable,
  Progress,
  StatusBadge,
  TableBody,
  TableCell,
  TableHead,
  TableHeader,
  TableRow,
} from '../../../ui/index.ts';
import { formatPlanCount, formatPlanPercent, formatPlanTraffic, formatPlanUsd } from './planFormats.ts';

interface Props {
  /**
   * The id of a plan is its row's React key, so no two plans may share one. The caveats of a plan
   * are keyed by their text, which must differ within that plan.
   */
  plans: readonly ComparedPlan[];
  /**
   * When undefined, no plan's id matches and no row is marked. The marked row also gets
   * `aria-current`, so that the recommendation does not rest on colour alone.
   */
  recommendedId: string | undefined;
}

/** Shows how much of each plan's allowances a distribution uses. */
export function PlanTable({ plans, recommendedId }: Props) {
  return (
    <DataTable className="shrink-0">
      <TableHeader>
        <TableRow>
          <TableHead>Plan</TableHead>
          <TableHead>Requests used</TableHead>
          <TableHead>Transfer used</TableHead>
          <TableHead>Fits</TableHead>
        </TableRow>
      </TableHeader>
      <TableBody>
        {plans.map((plan) => (
          <TableRow
            key={plan.id}
            {...(plan.id === recommendedId && { 'aria-current': true, className: 'bg-selected/50' })}
          >
            <TableCell className="py-2.5 align-top">
              <div className="font-medium">{plan.name}</div>
              <div className="text-muted text-xs">{formatPlanUsd(plan.monthlyUsd)}/month</div>
            </TableCell>
            <UseCell
              label={`${plan.name} request allowance used`}
              share={plan.requestUtilization}
              allowance={formatPlanCount(plan.requestAllowance)}
            />
            <UseCell
              label={`${plan.name} transfer allowance used`}
              share={plan.transferUtilization}
              allowance={formatPlanTraffic(plan.transferAllowanceGb)}
            />
            <TableCell className="max-w-52 whitespace-normal py-2.5 align-top">
              <FitBadge plan={plan} />
              {plan.caveats.map((caveat) => (
                <div key={caveat} className="mt-1 text-muted text-xs">
                  {caveat}
                </div>
              ))}
            </TableCell>
          </TableRow>
        ))}
      </TableBody>
    </DataTable>
  );
}

/**
 * `share` is a fraction of which 1 is the whole allowance, while the bar takes percent. A share of
 * 0.5 gives a bar at 50 and the text "50% of …"; 2.5 gives 250, the danger colour and "250% of …".
 * Exactly 1 still keeps the default colour, as the allowance is used up but not exceeded.
 */
function UseCell({ label, share, allowance }: { label: string; share: number; allowance: string }) {
  return (
    <TableCell className="min-w-44 py-2.5 align-top">
      <Progress
        aria-label={label}
        className="mt-1.5 mb-2"
        value={share * 100}
        variant={share > 1 ? 'danger' : 'default'}
      />
      <div className="text-muted text-xs">
        {formatPlanPercent(share)} of {allowance}
      </div>
    </TableCell>
  );
}

function FitBadge({ plan: { fitsUsage, caveats } }: { plan: ComparedPlan }) {
  // This check comes first, so a plan that is too small says "Exceeds" even when it has caveats
  // too. The caveats are still listed below the badge by the table.
  if (!fitsUsage) return <StatusBadge variant="danger">Exceeds</StatusBadge>;
  if (caveats.length) return <StatusBadge variant="warning">Fits, with caveats</StatusBadge>;
  return <StatusBadge variant="success">Fits</StatusBadge>;
}
