import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { runTrial } from './runTrial.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });

/** For longer trials: `SYNC_TRIALS=1-500 SYNC_TRIAL_LENGTH=60 npm test -- trials`. */
const { SYNC_TRIALS = '1-2', SYNC_TRIAL_LENGTH = '25' } = process.env;
const [first = 1, last = first] = SYNC_TRIALS.split('-').map(Number);
const seeds = Array.from({ length: last - first + 1 }, (_, index) => first + index);

test.each(seeds)('two computers lose nothing while both are used and the line is bad (%i)', async (seed) => {
  const log: string[] = [];
  const faults = await runTrial(aws, {
    seed,
    length: Number(SYNC_TRIAL_LENGTH),
    log: (text) => void log.push(text),
  });
  expect(faults, log.join('\n')).toEqual([]);
});
