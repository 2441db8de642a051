import { formatCount } from '../text/formatNumbers.ts';

/** Counts, and amounts that are written already, in a row with their captions below. */
export function Figures({ figures }: { figures: Readonly<Record<string, number | string>> }) {
  return (
    <dl className="grid grid-cols-6 gap-2">
      {Object.entries(figures).map(([caption, figure]) => (
        <div key={caption} className="flex flex-col-reverse">
          <dt className="text-muted text-xs">{caption}</dt>
          <dd className="select-text whitespace-nowrap font-medium tabular-nums">
            {typeof figure === 'number' ? formatCount(figure) : figure}
          </dd>
        </div>
      ))}
    </dl>
  );
}
