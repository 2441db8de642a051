/*
 * Puts every seed through two kinds of trial, one plain and one in which programs are killed, and
 * expects an empty list of faults from both.
 */
import { expect, test } from 'vitest';
import { startAwsForTests } from '../support/awsForTests.ts';
import { runKilledTrial, runTrial } from './runTrial.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });

/** For longer trials: `SYNC_TRIALS=1-500 SYNC_TRIAL_LENGTH=60 npm test -- trials`. */
const { SYNC_TRIALS = '1-2', SYNC_TRIAL_LENGTH } = process.env;
/**
 * A single number is a range of one: '7' gives first 7 and last 7, so one seed, while '1-2' gives
 * two seeds and four tests.
 */
const [first = 1, last = first] = SYNC_TRIALS.split('-').map(Number);
const seeds = Array.from({ length: last - first + 1 }, (_, index) => first + index);

const trials = seeds.flatMap((seed) => [
  ['on a bad line', seed, { run: runTrial, length: 9, rests: 1 }] as const,
  ['while their programs are killed', seed, { run: runKilledTrial, length: 2, rests: 1 }] as const,
]);

test.each(trials)('two computers lose nothing %s (%i)', async (_, seed, { run, length, rests }) => {
  const log: string[] = [];
  const options = { seed, length: Number(SYNC_TRIAL_LENGTH ?? length), rests };
  const faults = await run(aws, { ...options, log: (text) => void log.push(text) });
  expect(faults, log.join('\n')).toEqual([]);
});
