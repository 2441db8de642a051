import { expect, test } from 'vitest';
import { startAwsForTests } from '../support/awsForTests.ts';
import { others, runKilledTrial, runTrial } from './runTrial.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' }, accessKeys: [others] });

/** For longer trials: `EDIT_TRIALS=1-500 EDIT_TRIAL_LENGTH=60 npm test -- edit-trials`. */
const { EDIT_TRIALS = '1', EDIT_TRIAL_LENGTH } = process.env;
const [first = 1, last = first] = EDIT_TRIALS.split('-').map(Number);
const seeds = Array.from({ length: last - first + 1 }, (_, index) => first + index);

const trials = seeds.flatMap((seed) => [
  ['on a bad line', seed, { run: runTrial, length: 20 }] as const,
  ['while the program is killed', seed, { run: runKilledTrial, length: 3 }] as const,
]);

test.each(trials)('no text is lost that is edited in place %s (%i)', async (_, seed, { run, length }) => {
  const log: string[] = [];
  const options = { seed, length: Number(EDIT_TRIAL_LENGTH ?? length) };
  const faults = await run(aws, { ...options, log: (text) => void log.push(text) });
  expect(faults, log.join('\n')).toEqual([]);
});
