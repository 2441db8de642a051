/*
 * Sums up a CA file in one line of count and subjects, with a paragraph for each warning below.
 */
import type { CaSummary } from '@corvane/bridge/connections/networkSettings.ts';

/** What a file of CA certificates holds, and what to mind about it. */
export function CaBundleSummary({ caSummary }: { caSummary: CaSummary }) {
  const { certificateCount: count, certificates, warnings } = caSummary;
  // Of five certificates the first three are named, and the line ends in an ellipsis.
  const subjects = certificates.slice(0, 3).map(({ subject }) => subject);
  return (
    <div className="wrap-anywhere select-text text-xs">
      <p>
        <b>{count}</b> certificate{count !== 1 && 's'}: {subjects.join('; ')}
        {certificates.length > 3 && '…'}
      </p>
      {warnings.map((warning) => (
        <p key={warning} className="text-warning">
          {warning}
        </p>
      ))}
    </div>
  );
}
