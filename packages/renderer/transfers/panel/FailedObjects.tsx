/*
 * Renders the failures of one job as a collapsible list, each object key with its error beneath
 * it. The title is worked out from the number of failures passed in and, where known, the total.
 */
import { mostFailures } from '@corvane/bridge/transfers/multiDownload.ts';
import { visibleText } from '@corvane/bridge/visibleText.ts';
import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';
import { CollapsibleSection } from '../../ui/index.ts';
import { PathLine } from './PathLine.tsx';
import type { ObjectFailure } from './rows/transferRow.ts';

interface Props {
  failures: readonly ObjectFailure[];
  /** How many there are in all, where that is known. */
  count: number | undefined;
}

/** Which objects of a job have failed, and why. Folded away until the user wants to know. */
export function FailedObjects({ failures, count }: Props) {
  return (
    <CollapsibleSection title={titleOf(failures.length, count)} className="mt-1">
      <ul
        aria-label="Failed objects"
        className="max-h-56 overflow-y-auto rounded-md border border-line bg-canvas"
      >
        {failures.map(({ key, error }) => (
          <li key={key} className="border-line px-3 py-1.5 not-last:border-b">
            <PathLine text={key} className="font-mono text-code text-ink" />
            <p className="wrap-anywhere select-text">{visibleText(error)}</p>
          </li>
        ))}
      </ul>
    </CollapsibleSection>
  );
}

/**
 * An unknown count falls back to the number shown. With 100 shown of 2,345 the title reads "100 of
 * 2,345 failed objects". With no larger count, a list that has reached mostFailures is titled "The
 * first …", since there may be more.
 */
function titleOf(shown: number, count = shown): string {
  if (count > shown) return `${formatCount(shown)} of ${formatCount(count)} failed objects`;
  return shown < mostFailures
    ? pluralizeCount(shown, 'failed object')
    : `The first ${formatCount(shown)} failed objects`;
}
