/*
 * Runs one seeded trial per test against two local servers and expects an empty list of faults; a
 * failed test shows the log of what was done. Each seed runs twice, with `kills` 0 and 1.
 */
import { expect, test } from 'vitest';
import { startAwsForTests } from '../support/awsForTests.ts';
import { runTrial } from './runTrial.ts';

const server = await startAwsForTests();
const aws = await startAwsForTests();

/** For longer trials: `FEATURE_TRIALS=1-500 FEATURE_TRIAL_LENGTH=60 npm test -- feature-trials`. */
const { FEATURE_TRIALS = '1', FEATURE_TRIAL_LENGTH = '20' } = process.env;
/**
 * `3-5` gives the seeds 3, 4 and 5; a single `7` gives only 7, as `last` falls back to `first`.
 */
const [first = 1, last = first] = FEATURE_TRIALS.split('-').map(Number);
const seeds = Array.from({ length: last - first + 1 }, (_, index) => first + index);

const trials = seeds.flatMap((seed) => [
  ['on a bad line', seed, 0] as const,
  ['while the program is killed', seed, 1] as const,
]);

test.each(trials)('features that work on the same folders lose no text %s (%i)', async (_, seed, kills) => {
  for (const storage of [aws, server]) await storage.erase();
  const log: string[] = [];
  const options = { seed, kills, length: Number(FEATURE_TRIAL_LENGTH) };
  const faults = await runTrial(aws, server, { ...options, log: (text) => void log.push(text) });
  expect(faults, log.join('\n')).toEqual([]);
});
