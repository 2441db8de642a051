/*
 * Lists the table buckets of a Region and hands the ARN of the chosen one to `onOpen`. One query
 * drives all that is shown: its data fills the list, its fetching state turns the refresh icon,
 * and its error is described and then drawn by `Problem`. The collapsed sidebar has a single
 * button instead, which opens the first bucket. Without `enabled` nothing is rendered.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { CircleHelp, RefreshCw, Table2 } from 'lucide-react';
import { useId } from 'react';
import { describeTableBucketsError } from '../../cost/index.ts';
import { useTableBuckets } from '../../hooks/useTableBuckets.ts';
import { InlineNotice } from '../../ui/index.ts';
import { useTranslation } from '../../window/index.ts';
import { HeadingButton } from './HeadingButton.tsx';

interface Props {
  /** The sidebar is expanded. */
  isOpen: boolean;
  region: string;
  /** Somebody is signed in. */
  enabled: boolean;
  /**
   * Gets the ARN and not the name on screen, which has gone through `visibleName` for display.
   */
  onOpen: (tableBucketArn: string) => void;
}

/** The buckets that hold tables alone, below those for files. */
export function TableBucketsSection({ isOpen, region, enabled, onOpen }: Props) {
  const { t } = useTranslation();
  const id = useId();
  // The hook stands before the early return because React needs the same hooks in each render;
  // `enabled` is passed on to it as well.
  const reading = useTableBuckets(region, { enabled });
  if (!enabled) return null;
  // There is no data while the first load runs or after it failed. A later refresh that fails
  // leaves the earlier data, so `buckets` can be filled although there is an error.
  const buckets = reading.isPending || reading.isLoadingError ? [] : reading.data;
  // The button is disabled while `buckets` is empty, and that is what makes `buckets[0]!` hold.
  if (!isOpen)
    return (
      <div className="mx-2 border-line border-t py-2">
        <HeadingButton
          label={t('sidebar.tables.open')}
          tooltip={t('sidebar.tables.tooltip')}
          side="right"
          className="mx-auto flex size-9"
          disabled={buckets.length === 0}
          onClick={() => onOpen(buckets[0]!.arn)}
        >
          <Table2 aria-hidden />
        </HeadingButton>
      </div>
    );
  // An error goes before the list, so old buckets are not shown beside it; an empty list then
  // tells loading from having none. `aria-disabled` does not stop clicks, which is why the refresh
  // handler checks `isFetching` itself.
  return (
    <section
      aria-labelledby={id}
      className="mx-2 flex max-h-2/5 shrink-0 flex-col border-line border-t pt-2 pb-1"
    >
      <div className="flex h-7 shrink-0 items-center pl-2">
        <h2 id={id} className="mr-auto truncate font-semibold">
          {t('sidebar.tables.heading')}
        </h2>
        <HeadingButton label={t('sidebar.tables.whatAre')} tooltip={t('sidebar.tables.explanation')}>
          <CircleHelp aria-hidden />
        </HeadingButton>
        <HeadingButton
          label={t('sidebar.tables.refresh')}
          // `disabled` would take the focus away from the button.
          aria-disabled={reading.isFetching}
          onClick={() => reading.isFetching || reading.refetch()}
        >
          <RefreshCw aria-hidden className={reading.isFetching ? 'animate-spin' : undefined} />
        </HeadingButton>
      </div>
      <div className="min-h-0 overflow-y-auto">
        {reading.error ? (
          <Problem {...describeTableBucketsError(reading.error.message)} />
        ) : buckets.length > 0 ? (
          <ul>
            {buckets.map(({ arn, name }) => (
              <li key={arn}>
                <button
                  type="button"
                  title={arn}
                  aria-label={t('sidebar.tables.openBucket', { name: visibleName(name) })}
                  className="flex w-full items-start gap-2 rounded-md px-2 py-1 text-left -outline-offset-2 hover:bg-hover"
                  onClick={() => onOpen(arn)}
                >
                  <Table2 aria-hidden className="mt-0.5 size-4 shrink-0 text-muted" />
                  <span className="wrap-anywhere line-clamp-3 min-w-0">{visibleName(name)}</span>
                </button>
              </li>
            ))}
          </ul>
        ) : (
          <p role="status" className="px-2 py-1 text-muted text-xs">
            {reading.isPending ? t('sidebar.tables.loading') : t('sidebar.tables.empty', { region })}
          </p>
        )}
      </div>
    </section>
  );
}

/**
 * A `denied` listing becomes muted text without an alert, and any other kind becomes a danger
 * notice.
 */
function Problem({ kind, text }: ReturnType<typeof describeTableBucketsError>) {
  if (kind === 'denied') return <p className="select-text px-2 py-1 text-muted text-xs">{text}</p>;
  return (
    <InlineNotice variant="danger" className="my-1">
      {text}
    </InlineNotice>
  );
}
