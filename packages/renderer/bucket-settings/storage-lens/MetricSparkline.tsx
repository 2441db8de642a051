/*
 * Turns the daily points of one metric into a stretched SVG chart with its highest and lowest
 * value beside it and its first and last day below. Points without a value are dropped, and the
 * others are scaled into a square of 100 by 100, whatever the size on screen. The resulting spots
 * feed both the line and the hover areas, so the two cannot drift apart.
 */
import type { StorageLensPoint } from '@corvane/bridge/bucket-settings/storageLens.ts';
import {
  formatStorageLensDay,
  formatStorageLensMetric,
  type StorageLensMetric,
  storageLensMetricLabels,
} from './storageLensMetrics.ts';

interface Props {
  metric: StorageLensMetric;
  /** The oldest first. */
  points: readonly StorageLensPoint[];
}

/** Where a figure is drawn, in hundredths of the chart's width and height. */
interface Spot {
  x: number;
  /**
   * 0 is the highest value, as SVG counts downwards.
   */
  y: number;
  text: string;
}

/** A small line chart of a figure over some days, between its lowest and its highest value. */
export function MetricSparkline({ metric, points }: Props) {
  // A day without a figure is left out, not drawn as zero: the line runs straight across the gap.
  const known = points.flatMap(({ timestamp, value }) =>
    value === null ? [] : { time: Date.parse(timestamp), timestamp, value },
  );
  const [first, last] = [known[0], known.at(-1)];
  // Both are undefined when no value is known. A single known value is first and last at once.
  if (!first || !last) return null;
  const values = known.map(({ value }) => value);
  const [lowest, highest] = [Math.min(...values), Math.max(...values)];
  const textOf = ({ timestamp, value }: (typeof known)[number]) =>
    `${formatStorageLensDay(timestamp)}: ${formatStorageLensMetric(metric, value)}`;
  const spots = known.map((point): Spot => {
    // Placed by time and not by index, so a missing day keeps its width: figures of the 1st, 2nd
    // and 5th land at 0, 25 and 100. A single one goes to the middle, which also avoids dividing
    // by zero.
    const x = last.time > first.time ? (point.time - first.time) / (last.time - first.time) : 0.5;
    // Values 1024, 1280 and 1536 give 100, 50 and 0. Equal values run along the middle.
    const y = highest > lowest ? (highest - point.value) / (highest - lowest) : 0.5;
    return { x: x * 100, y: y * 100, text: textOf(point) };
  });
  return (
    <div className="grid grid-cols-[minmax(0,1fr)_auto] gap-x-3 gap-y-1 text-muted text-xs tabular-nums">
      <svg
        role="img"
        aria-label={`${storageLensMetricLabels[metric]}, ${textOf(first)} to ${textOf(last)}`}
        viewBox="0 0 100 100"
        preserveAspectRatio="none"
        className="h-44 w-full overflow-visible text-accent"
      >
        <Line spots={spots} />
        {spots.map((spot, index) => (
          <Day key={spot.x} spot={spot} from={spots[index - 1]} to={spots[index + 1]} />
        ))}
      </svg>
      <div className="flex flex-col justify-around has-[span+span]:justify-between">
        <span>{formatStorageLensMetric(metric, highest)}</span>
        {highest > lowest && <span>{formatStorageLensMetric(metric, lowest)}</span>}
      </div>
      <div className="flex justify-between">
        <span>{formatStorageLensDay(first.timestamp)}</span>
        {last !== first && <span>{formatStorageLensDay(last.timestamp)}</span>}
      </div>
    </div>
  );
}

/** The stretched chart would stretch its lines, too. */
const evenLine = { vectorEffect: 'non-scaling-stroke', stroke: 'currentColor', fill: 'none' } as const;

/**
 * Needs at least one spot, which the early return above ensures. The polygon goes down to the
 * bottom edge at both ends, so that the area below the line is filled.
 */
function Line({ spots }: { spots: readonly Spot[] }) {
  const line = spots.map(({ x, y }) => `${x},${y}`).join(' ');
  return (
    <>
      <polygon
        points={`${spots[0]!.x},100 ${line} ${spots.at(-1)!.x},100`}
        fill="currentColor"
        opacity={0.12}
      />
      <polyline points={line} strokeWidth={1.5} strokeLinejoin="round" {...evenLine} />
    </>
  );
}

/** A figure's dot, and the area around it in which its text shows. */
function Day({
  spot: { x, y, text },
  from,
  to,
}: {
  spot: Spot;
  from?: Spot | undefined;
  /**
   * Absent for the latest figure, whose dot is drawn larger for that reason.
   */
  to?: Spot | undefined;
}) {
  // Neighbouring areas meet half way, so together they cover the chart without a gap: spots at 0,
  // 25 and 100 get 0 to 12.5, 12.5 to 62.5 and 62.5 to 100.
  const left = from ? (from.x + x) / 2 : 0;
  const right = to ? (to.x + x) / 2 : 100;
  return (
    <g className="group">
      <title>{text}</title>
      <rect x={left} width={right - left} height={100} fill="transparent" />
      {/* A line without length, whose round ends are the dot. */}
      <path
        d={`M${x} ${y}h0`}
        strokeWidth={to ? 4 : 7}
        strokeLinecap="round"
        className="group-hover:stroke-[9]"
        {...evenLine}
      />
    </g>
  );
}
