import type { ReactNode } from 'react';
import { formatCount } from '../text/formatNumbers.ts';
import { ExactName } from '../ui/index.ts';

interface Props {
  /** What the files are, as in "To be deleted". */
  label: string;
  files: readonly { name: string; note?: ReactNode }[];
  /** How many files there are, also those that are not named. */
  total: number;
}

/** Files by their whole names, a line each. */
export function FileNames({ label, files, total }: Props) {
  const others = total - files.length;
  return (
    <ul
      aria-label={label}
      className="max-h-40 overflow-y-auto rounded-md border border-line bg-surface px-2.5 py-1.5 text-ink"
    >
      {files.map(({ name, note }) => (
        <li key={name} className="wrap-anywhere py-0.5">
          <ExactName name={name} />
          {note && <span className="ml-1.5 text-muted text-xs"> {note}</span>}
        </li>
      ))}
      {others > 0 && <li className="py-0.5 text-muted text-xs">and {formatCount(others)} more</li>}
    </ul>
  );
}
