export interface SparklineProps {
  label: string;
  points: readonly { v: number }[];
  /** "danger" for figures that should be 0. */
  tone?: 'default' | 'danger';
}

const width = 240;
const height = 40;

/** A small line without axes that shows how a figure has changed, from 0 up to its highest value. */
export function Sparkline({ label, points, tone = 'default' }: SparklineProps) {
  if (points.length === 0) return <p className="h-10 content-center text-muted text-xs">No data</p>;
  const highest = Math.max(1, ...points.map(({ v }) => v));
  const spots = points.map(({ v }, place) => {
    const x = points.length > 1 ? (place * width) / (points.length - 1) : 0;
    const y = height - (v / highest) * (height - 2) - 1;
    return `${x.toFixed(1)} ${y.toFixed(1)}`;
  });
  return (
    <svg
      role="img"
      aria-label={`${label} trend`}
      viewBox={`0 0 ${width} ${height}`}
      preserveAspectRatio="none"
      className={`block h-10 w-full overflow-visible ${tone === 'danger' ? 'text-danger' : 'text-accent'}`}
    >
      <path
        // The end draws a single point, too.
        d={`M${spots.join('L')}h0`}
        fill="none"
        stroke="currentColor"
        strokeWidth={1.5}
        strokeLinecap="round"
        strokeLinejoin="round"
        vectorEffect="non-scaling-stroke"
      />
    </svg>
  );
}
