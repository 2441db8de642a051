import { mostFailures } from '@corvane/bridge/transfers/multiDownload.ts';
import { visibleText } from '@corvane/bridge/visibleText.ts';
import { formatCount } from '../../formatNumbers.ts';
import { CollapsibleSection } from '../../ui/index.ts';
import { PathLine } from './PathLine.tsx';
import type { ObjectFailure } from './rows/transferRow.ts';

/** Which objects of a job have failed, and why. Folded away until the user wants to know. */
export function FailedObjects({ failures }: { failures: readonly ObjectFailure[] }) {
  const count = formatCount(failures.length);
  const title =
    failures.length === 1
      ? '1 failed object'
      : failures.length < mostFailures
        ? `${count} failed objects`
        : `The first ${count} failed objects`;
  return (
    <CollapsibleSection title={title} className="mt-1">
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
