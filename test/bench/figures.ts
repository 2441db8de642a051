import type { Scroll } from './scrolling.ts';

export function median(values: readonly number[]): number {
  const sorted = values.toSorted((a, b) => a - b);
  const middle = sorted.length >> 1;
  return sorted.length % 2 ? sorted[middle]! : (sorted[middle - 1]! + sorted[middle]!) / 2;
}

/** A time in milliseconds as people read it. */
export function formatTime(time: number): string {
  return time < 1000 ? `${time.toFixed(1)} ms` : `${(time / 1000).toFixed(2)} s`;
}

/** Prints what was measured, and how the program compares with the bare SDK that did the same. */
export function printTimes(what: string, program: number, sdk?: number): void {
  const comparison =
    sdk === undefined
      ? ''
      : `   SDK ${formatTime(sdk).padStart(8)}   ${(program / sdk).toFixed(2)} times, ${formatTime(program - sdk)} more`;
  console.log(`  ${what.padEnd(58)}${formatTime(program).padStart(9)}${comparison}`);
}

/** Prints how evenly a list scrolled. */
export function printFrames(what: string, { frames, rows }: Scroll): void {
  const late = frames.filter((time) => time > 50).length;
  const longest = formatTime(Math.max(...frames)).padStart(9);
  console.log(
    `  ${what.padEnd(58)}${longest}   the longest of ${frames.length} frames for ${rows} rows, ${late} over 50 ms`,
  );
}
