/*
 * Lays out an estimate that has been read: the monthly amount with its notices, then the costliest
 * storage types, then size, region and dates. It expects data to be there, so its caller deals
 * with loading and with a first failure. A failed renewal is told beside the old figures, which
 * stay visible. The status of the metric decides both the colour of the amount and whether a
 * number appears at all.
 */
import type { BucketCost } from '@corvane/bridge/cost/bucketCost.ts';
import type { ReactNode } from 'react';
import { messageOf } from '../../answers/messageOf.ts';
import { formatPropertiesUsd } from '../../cost/index.ts';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { InlineNotice, mergeClassNames, NoticeButton } from '../../ui/index.ts';
import { useTranslation } from '../../window/index.ts';
import type { LastReading } from '../ReadFailure.tsx';
import { formatPropertiesBytes } from './formatPropertiesBytes.ts';
import { MetricNote } from './MetricNote.tsx';
import { storageTypeLabel, storageTypeName } from './storageTypeLabel.ts';

/** How many storage types are named. */
const shownTypes = 3;

/**
 * Keyed by `metricStatus`, so a new status needs a colour here too.
 */
const amountColours = { missing: 'text-muted', stale: 'text-warning', fresh: 'text-success' };

/** What a bucket costs, what of it costs most, and from when that is known. */
export function CostEstimate({ reading }: { reading: LastReading<BucketCost> }) {
  const { t } = useTranslation();
  // `breakdown` is cut to its first three lines without being sorted here, so it has to arrive
  // with the highest cost first.
  const { cost, metricStatus, breakdown, sizeBytes, region, metricLatestAt, estimatedAt } = reading.data;
  // Without a metric, cost and size may come as 0, which would read as a free, empty bucket; a
  // dash stands there instead. Stale figures still count as known.
  const isKnown = metricStatus !== 'missing';
  return (
    <div className="divide-y divide-line">
      <div className="flex flex-col gap-2 px-3 py-3">
        <div className="flex items-baseline justify-between gap-4">
          <span className="font-medium">{t('sidebar.cost.monthly')}</span>
          <span className={mergeClassNames('select-text font-semibold text-xl', amountColours[metricStatus])}>
            {isKnown ? formatPropertiesUsd(cost) : '—'}
          </span>
        </div>
        {reading.isRefetchError && (
          <InlineNotice variant="warning" title={t('sidebar.cost.notRenewed')}>
            {messageOf(reading.error, '')}
            <NoticeButton loading={reading.isFetching} onClick={reading.refetch}>
              {t('sidebar.tryAgain')}
            </NoticeButton>
          </InlineNotice>
        )}
        <MetricNote cost={reading.data} />
        <p className="text-pretty text-muted text-xs">{t('sidebar.cost.storageOnly')}</p>
      </div>
      {breakdown.length > 0 && (
        <Facts>
          {breakdown.slice(0, shownTypes).map((line) => (
            <Fact
              key={line.storageType}
              label={storageTypeLabel(line.storageType)}
              fullName={storageTypeName(line.storageType)}
            >
              {formatPropertiesUsd(line.cost)}
            </Fact>
          ))}
        </Facts>
      )}
      <Facts>
        <Fact label={t('sidebar.cost.totalSize')}>{isKnown ? formatPropertiesBytes(sizeBytes) : '—'}</Fact>
        <Fact label={t('sidebar.cost.region')}>{region}</Fact>
        {metricLatestAt && <Fact label={t('sidebar.cost.metricDate')}>{formatDateTime(metricLatestAt)}</Fact>}
        <Fact label={t('sidebar.cost.calculated')}>{formatDateTime(estimatedAt)}</Fact>
      </Facts>
    </div>
  );
}

/**
 * The grid has two columns, and each `Fact` fills one row of it with its label and its value.
 */
function Facts({ children }: { children: ReactNode }) {
  return <dl className="grid grid-cols-[auto_1fr] gap-x-4 gap-y-1.5 px-3 py-3">{children}</dl>;
}

function Fact({
  label,
  fullName,
  children,
}: {
  label: string;
  /**
   * Undefined for types whose short name says enough: "StandardIAStorage" is labelled
   * "Standard-IA" and has no full name, so no second text is drawn.
   */
  fullName?: string | undefined;
  children: string;
}) {
  // A fragment, because `dt` and `dd` must be direct children of the `dl` to become cells of its
  // grid.
  return (
    <>
      <dt className="text-muted">
        {label}
        {fullName && <span className="ml-2 text-xs">{fullName}</span>}
      </dt>
      <dd className="select-text text-right tabular-nums">{children}</dd>
    </>
  );
}
