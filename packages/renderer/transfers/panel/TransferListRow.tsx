/*
 * Draws one transfer: its title and status, progress, amounts and pace, error, buttons and failed
 * objects. The row record decides which of these parts appear, and the figures come from helpers
 * that read the same record. The exported component wraps Row in a deep comparison of props, so
 * that a refreshed list with equal content causes no new drawing.
 */
import { visibleText } from '@corvane/bridge/visibleText.ts';
import { replaceEqualDeep } from '@tanstack/react-query';
import { FilePen, TriangleAlert } from 'lucide-react';
import { Fragment, memo } from 'react';
import { RetainedFailures } from '../../cross-profile/index.ts';
import { Badge, mergeClassNames, Progress } from '../../ui/index.ts';
import { FailedObjects } from './FailedObjects.tsx';
import { PathLine } from './PathLine.tsx';
import { transferPercent } from './rows/transferFigures.ts';
import { TransferActions, type TransferActionsProps } from './TransferActions.tsx';
import { describeAmounts, describePace } from './transferAmounts.ts';
import { transferGroupVariant, transferKindIcons } from './transferTables.ts';

interface TransferListRowProps extends TransferActionsProps {
  /** Bytes per second. */
  rate: number | undefined;
}

/** One transfer. Drawn anew only when something of it has changed. */
export const TransferListRow = memo(Row, (before, now) => replaceEqualDeep(before, now) === before);

/**
 * replaceEqualDeep gives back the earlier props when the new ones are equal in content, so row
 * records may be rebuilt at each read. Functions are compared by identity, though: a new onAction
 * on each render would redraw each mounted row.
 */
function Row({ rate, ...actions }: TransferListRowProps) {
  const { row } = actions;
  const { detail, group, error, failures = [], failedCount, note, discardOutcome } = row;
  // Edit sessions have this icon everywhere.
  const Icon = row.editSessionId ? FilePen : transferKindIcons[row.kind];
  // A finished transfer gets no bar. The check further down is against undefined, so a transfer at
  // 0% still shows one.
  const percent = group === 'done' ? undefined : transferPercent(row);
  // Drops whichever of the two is missing, so that no separator is left standing alone.
  const facts = [describeAmounts(row), note].filter(Boolean).join(' · ');
  const pace = describePace(row, rate);
  // Two parts at the end have conditions of their own. The outcome of a discard is told only while
  // that button waits for its second click, when armed equals "<row id>:discard". A cross-bucket
  // job passes its id and failed count to RetainedFailures, and does so even for a count of 0, as
  // only undefined leaves it out.
  return (
    <div className="flex gap-3 border-line border-b px-5 py-3">
      <Icon aria-hidden className="mt-0.5 size-4 shrink-0 text-muted" />
      <div className="grid min-w-0 flex-1 grid-cols-1 gap-1 text-muted text-xs">
        <div className="flex items-start gap-3">
          <div className="grid min-w-0 flex-1 grid-cols-1 font-medium text-ink text-sm">
            {(row.titleLines ?? [row.title]).map((line) => (
              <PathLine key={line} text={line} />
            ))}
          </div>
          <Badge variant={row.status === 'canceled' ? 'outline' : transferGroupVariant[group]}>
            {row.statusLabel}
          </Badge>
        </div>
        {detail && <PathLine text={detail} />}
        {percent !== undefined && (
          <Progress
            value={percent}
            variant={group === 'attention' ? 'danger' : 'default'}
            aria-label={`${Math.round(percent)}% complete`}
            className="my-1"
          />
        )}
        <div className="flex flex-wrap items-center justify-end gap-x-4 gap-y-2">
          <div className="grid min-w-0 flex-1 basis-48 gap-1">
            {(facts || pace) && (
              <p className="flex flex-wrap justify-between gap-x-3 tabular-nums">
                <Facts text={facts} />
                {facts && pace && <span className="sr-only"> · </span>}
                <span className="whitespace-nowrap">{pace}</span>
              </p>
            )}
            {error && (
              <p className={mergeClassNames('flex gap-1.5', group === 'attention' && 'text-danger')}>
                <TriangleAlert aria-hidden className="mt-px size-3.5 shrink-0" />
                <span className="wrap-anywhere min-w-0 select-text">{visibleText(error)}</span>
              </p>
            )}
          </div>
          {row.actions.length > 0 && (
            <div className="flex flex-wrap justify-end gap-2">
              <TransferActions {...actions} />
            </div>
          )}
        </div>
        {discardOutcome && actions.armed === `${row.id}:discard` && <p role="status">{discardOutcome}</p>}
        {failures.length > 0 && <FailedObjects failures={failures} count={failedCount} />}
        {row.kind === 'cross-bucket' && failedCount !== undefined && (
          <RetainedFailures
            jobIds={[row.sourceId]}
            isActive={group === 'active'}
            failedObjects={failedCount}
          />
        )}
      </div>
    </div>
  );
}

/** Facts with " · " between them. Each stays on one line where that is long enough. */
function Facts({ text }: { text: string }) {
  // Splits at the space after each dot and leaves the dot with the fact before it: "1.0 KB of 4.0
  // KB · note" becomes "1.0 KB of 4.0 KB ·" and "note". A wrapped line therefore does not begin
  // with a dot.
  return (
    <span className="text-pretty">
      {text.split(/(?<= ·) /).map((fact) => (
        <Fragment key={fact}>
          <span className="inline-block">{fact}</span>{' '}
        </Fragment>
      ))}
    </span>
  );
}
