/*
 * Shows a label, a figure and a sparkline of its points, where the tone colours both figure and
 * line.
 */
import { mergeClassNames } from '../../ui/index.ts';
import { Sparkline, type SparklineProps } from './Sparkline.tsx';

interface Props extends SparklineProps {
  /**
   * Already formatted, with its unit, as it is shown unchanged; the points stay raw numbers for
   * the line.
   */
  value: string;
}

/** A figure with its trend. */
export function MetricTile({ label, value, points, tone = 'default' }: Props) {
  return (
    <div className="rounded-md border border-line px-4 py-3">
      <p className="text-muted text-xs">{label}</p>
      <p
        className={mergeClassNames(
          'mb-1 select-text font-semibold text-xl tabular-nums',
          tone === 'danger' && 'text-danger',
        )}
      >
        {value}
      </p>
      <Sparkline label={label} points={points} tone={tone} />
    </div>
  );
}
