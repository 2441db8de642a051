const units = [
  ['day', 86_400_000],
  ['hour', 3_600_000],
  ['minute', 60_000],
] as const;

/** A span of milliseconds in its largest unit, such as "20 minutes"; one of less than two days in hours. */
export function inWords(span: number): string {
  const [unit, length] = units.find(([, length]) => span >= 2 * length) ?? units[2];
  return new Intl.NumberFormat('en', { style: 'unit', unit, unitDisplay: 'long' }).format(
    Math.floor(span / length),
  );
}
