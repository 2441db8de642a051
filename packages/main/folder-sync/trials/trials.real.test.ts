/*
 * Runs both kinds of trial once for each seed of a range that the environment can widen, and
 * expects no faults.
 */
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { runKilledTrial, runTrial } from './runTrial.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });

/** For longer trials: `SYNC_TRIALS=1-500 SYNC_TRIAL_LENGTH=60 npm test -- trials`. */
const { SYNC_TRIALS = '1-2', SYNC_TRIAL_LENGTH: length } = process.env;
/**
 * A single number stands for itself: "7" gives 7 as first and last, so one seed. "5-8" gives the
 * four seeds 5, 6, 7 and 8.
 */
const [first = 1, last = first] = SYNC_TRIALS.split('-').map(Number);
const seeds = Array.from({ length: last - first + 1 }, (_, index) => first + index);

test.each(seeds)('two computers lose nothing while both are used and the line is bad (%i)', async (seed) => {
  const log: string[] = [];
  const options = {
    seed,
    length: Number(length ?? 25),
    rests: 2,
    log: (text: string) => void log.push(text),
  };
  // The log is the message of the expectation, so a failed trial shows the steps that led to its
  // faults.
  expect(await runTrial(aws, options), log.join('\n')).toEqual([]);
});

test.each(seeds)('nor do they when their programs are killed again and again (%i)', async (seed) => {
  const log: string[] = [];
  const options = { seed, length: Number(length ?? 3), rests: 1, log: (text: string) => void log.push(text) };
  expect(await runKilledTrial(aws, options), log.join('\n')).toEqual([]);
});
