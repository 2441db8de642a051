/** How many bytes of an upload had left at a time, in milliseconds. */
export interface UploadSample {
  at: number;
  bytes: number;
}

const mostSamples = 12;
const shortestSpan = 750;

/** The newest samples with one more. A count that has gone back tells nothing about the speed. */
export function pushUploadSample(samples: readonly UploadSample[], sample: UploadSample) {
  if (sample.bytes < (samples.at(-1)?.bytes ?? 0)) return samples;
  return [...samples, sample].slice(-mostSamples);
}

/** Bytes per second over all samples; 0 while they tell too little. */
export function uploadSpeedFromSamples(samples: readonly UploadSample[]): number {
  const [first, last] = [samples[0], samples.at(-1)];
  if (!first || !last || last.at - first.at < shortestSpan) return 0;
  return Math.max(0, last.bytes - first.bytes) / ((last.at - first.at) / 1000);
}
