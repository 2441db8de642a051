/*
 * Lets the user choose a period and a granularity, reads the account's spend for that pair, and
 * shows the total, the series and the usage types of the latest point. The period belongs to the
 * parent and comes back as a prop, while the granularity is kept here. A change of either one
 * reaches the read through its arguments. The forecast panel joins in at monthly granularity only.
 */
import type { BilledCosts } from '@corvane/bridge/cost/costExplorer.ts';
import { useState } from 'react';
import { ChoiceField, Section } from '../../ui/index.ts';
import { SettingReading } from '../setting/SettingReading.tsx';
import { CostAutopilotPanel } from './CostAutopilotPanel.tsx';
import { formatCostAmount } from './formatCosts.ts';
import { SpendList, SpendTotal } from './SpendList.tsx';
import { useS3CostTrend } from './useCostExplorer.ts';

/**
 * Object keys are strings at run time, so the period is turned into text for the field and back
 * with Number: 6 becomes "6", and a choice of "13" becomes 13. A number of months that is not a
 * key here would match no choice.
 */
const periods = { 3: '3 months', 6: '6 months', 13: '13 months (maximum)' };
const granularities = { MONTHLY: 'Monthly', DAILY: 'Daily' };
/**
 * Cuts the list from the front without sorting it, so which usage types are shown depends on the
 * order in which they arrive.
 */
const mostUsages = 8;

interface Props {
  months: number;
  onMonthsChange: (months: number) => void;
}

/** What the whole account has paid for S3. */
export function AccountSpend({ months, onMonthsChange }: Props) {
  const [granularity, setGranularity] = useState<keyof typeof granularities>('MONTHLY');
  const reading = useS3CostTrend({ months, granularity });
  return (
    <Section title={`Account-wide S3 spend (last ${months} months)`}>
      <div className="grid gap-4">
        <div className="grid grid-cols-2 gap-3">
          <ChoiceField<string>
            label="Period"
            name="Cost period"
            choices={periods}
            value={`${months}`}
            onChange={(next) => onMonthsChange(Number(next))}
          />
          <ChoiceField
            label="Granularity"
            name="Cost granularity"
            choices={granularities}
            value={granularity}
            onChange={setGranularity}
          />
        </div>
        <p className="text-muted text-xs">
          Includes the current month to date. Cost Explorer charges $0.01 per API request; changing the period
          or granularity sends new requests (results are cached for 6 hours).
        </p>
        <SettingReading
          reading={reading}
          what="account's costs"
          permission="ce:GetCostAndUsage"
          loadingText="Querying Cost Explorer…"
        >
          {(costs) => <Trend costs={costs} months={months} isDaily={granularity === 'DAILY'} />}
        </SettingReading>
      </div>
    </Section>
  );
}

/**
 * With isDaily set, costs.months holds one point for each day in spite of its name. The flag
 * therefore changes the labels and drops the forecast panel, which expects whole months.
 */
function Trend({ costs, months, isDaily }: { costs: BilledCosts; months: number; isDaily: boolean }) {
  // Takes the last point as the latest, which relies on the points running from oldest to newest.
  // An empty list gives undefined and ends in the sentence below, so the rest can count on at
  // least one point.
  const last = costs.months.at(-1);
  if (!last) return <p>No S3 spend recorded in this account for the last {months} months.</p>;
  return (
    <>
      <SpendTotal label="Total (period)" amount={costs.grandTotal} unit={costs.unit} />
      <SpendList
        label={`${isDaily ? 'Daily' : 'Monthly'} S3 spend`}
        points={costs.months}
        isDaily={isDaily}
      />
      {!isDaily && <CostAutopilotPanel months={costs.months} unit={costs.unit} />}
      <div className="grid gap-1.5">
        <h4 className="font-medium">{isDaily ? 'Latest day' : 'Latest month'} — by usage type</h4>
        {last.byUsageType.length === 0 && <p className="text-muted">No usage recorded.</p>}
        <ul className="grid gap-1 text-xs">
          {last.byUsageType.slice(0, mostUsages).map(({ usageType, amount, unit }) => (
            <li key={usageType} className="flex justify-between gap-3">
              <span className="wrap-anywhere select-text font-mono">{usageType}</span>
              <span className="select-text tabular-nums">{formatCostAmount(amount, unit)}</span>
            </li>
          ))}
        </ul>
      </div>
    </>
  );
}
