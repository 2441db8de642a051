/*
 * Sums up the unfinished uploads of a bucket in two or three cards. Until the totals are there,
 * each card shows "…" without a colour, so that a zero is not taken for a result. Afterwards a
 * card is coloured as a warning or as good, and amounts that leave out uploads of unknown size are
 * marked as a lower bound.
 */
import type { ParkedUploads } from '@corvane/bridge/cost/multipartWaste.ts';
import { CircleDollarSign, HardDrive, type LucideIcon, Upload } from 'lucide-react';
import { formatCount } from '../../text/formatNumbers.ts';
import { mergeClassNames } from '../../ui/index.ts';
import { formatMonthlyUsd, formatParkedBytes } from './formatParked.ts';

/** How many unfinished uploads a bucket has, how much they hold, and what that costs; "…" until it is known. */
export function InsightCards({ found }: { found: ParkedUploads | undefined }) {
  // The zeros only keep the formatting below working before anything is found; they are not shown
  // then, because told puts "…" in their place.
  const { totalUploads = 0, totalBytesParked = 0, totalMonthlyCostUSD = 0, region } = found ?? {};
  // Of some, the size is not known.
  const least = found && found.unsizedCount > 0 ? 'at least ' : '';
  // The cost card stands there while loading and goes away only if the result has no cost. Without
  // this check, the default of 0 would claim that the uploads cost nothing.
  const hasPrices = !found || found.totalMonthlyCostUSD !== undefined;
  // The text is worked out in either case, and just its display depends on whether there is a
  // result.
  const told = (text: string) => (found ? text : '…');
  return (
    <dl className="grid auto-cols-fr grid-flow-col gap-3">
      <InsightStatCard
        icon={Upload}
        label="Uploads"
        value={told(formatCount(totalUploads))}
        isWarning={totalUploads > 0}
      />
      <InsightStatCard
        icon={HardDrive}
        label="Bytes parked"
        value={told(least + formatParkedBytes(totalBytesParked))}
        isWarning={totalBytesParked > 0}
      />
      {hasPrices && (
        <InsightStatCard
          icon={CircleDollarSign}
          label="Est. monthly cost"
          value={told(least + formatMonthlyUsd(totalMonthlyCostUSD))}
          note={region && `region: ${region}`}
          isWarning={totalMonthlyCostUSD > 0.01}
        />
      )}
    </dl>
  );
}

/**
 * The value arrives finished, with "…" as the sign for loading, so that character has to be the
 * same here and in told.
 */
interface CardProps {
  icon: LucideIcon;
  label: string;
  value: string;
  /**
   * Left out when it is missing or empty, as with a region that is not known yet.
   */
  note?: string | undefined;
  /**
   * False means good news and not neutral: the value is then coloured as a success. For the cost
   * the limit is 0.01, so an amount of 0.004 still counts as good.
   */
  isWarning: boolean;
}

function InsightStatCard({ icon: Icon, label, value, note, isWarning }: CardProps) {
  // Term and descriptions sit in a div, which HTML allows as a group within the surrounding dl.
  return (
    <div className="rounded-lg border border-line px-3 py-2.5">
      <dt className="flex items-center gap-2 text-muted text-xs">
        <Icon aria-hidden className="size-4" />
        {label}
      </dt>
      <dd
        className={mergeClassNames(
          'font-semibold text-lg tabular-nums',
          value !== '…' && (isWarning ? 'text-warning' : 'text-success'),
        )}
      >
        {value}
      </dd>
      {note && <dd className="text-muted text-xs">{note}</dd>}
    </div>
  );
}
