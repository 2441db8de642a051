import type { Load } from './programLoad.ts';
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
  let comparison = '';
  if (sdk !== undefined) {
    const difference = `${formatTime(Math.abs(program - sdk))} ${program < sdk ? 'less' : 'more'}`;
    comparison = `   SDK ${formatTime(sdk).padStart(8)}   ${(program / sdk).toFixed(2)} times, ${difference}`;
  }
  console.log(`  ${what.padEnd(58)}${formatTime(program).padStart(9)}${comparison}`);
}

/** Prints how evenly a list scrolled. */
export function printFrames(what: string, { frames, rows }: Scroll): void {
  const { longest, late } = worstOf(frames);
  console.log(
    `  ${what.padEnd(58)}${longest}   the longest of ${frames.length} frames for ${rows} rows, ${late} over 50 ms`,
  );
}

/** Prints how long each took for the same, and how the first compares with the others. */
export function printComparison(what: string, times: [name: string, time: number][]): void {
  console.log(`  ${what}`);
  times.forEach(([name, time], index) => {
    const [first, firstTime] = times[0]!;
    const ratio = index ? `   ${first} takes ${(firstTime / time).toFixed(2)} times as long` : '';
    console.log(`    ${name.padEnd(56)}${formatTime(time).padStart(9)}${ratio}`);
  });
}

/** Prints what it cost the program meanwhile, at its worst. */
export function printLoad(loads: readonly Load[]): void {
  const frames = loads.flatMap((load) => load.frames);
  const { longest, late } = worstOf(frames);
  console.log(`    ${'its longest frame'.padEnd(56)}${longest}   of ${frames.length}, ${late} over 50 ms`);
  const [worst] = loads.flatMap(({ memory }) => memory ?? []).sort((a, b) => b.highest - a.highest);
  if (!worst) return;
  const [highest, before] = [worst.highest, worst.before].map(
    (bytes) => `${Math.round(bytes / 1024 ** 2)} MiB`,
  );
  console.log(
    `    ${"its main process's memory".padEnd(56)}${highest!.padStart(9)}   at most, ${before} before`,
  );
}

/** The longest frame, and how many were so long that people see it. */
function worstOf(frames: readonly number[]) {
  return {
    longest: formatTime(Math.max(...frames)).padStart(9),
    late: frames.filter((time) => time > 50).length,
  };
}
