/*
 * Checks which typed days and years make a retention and which fault the others get.
 */
import { expect, test } from 'vitest';
import { checkRetention } from './retentionDraft.ts';

/**
 * Empty, zero and negative input all count as no period, and the days field carries the fault.
 */
const missing = { faults: { days: 'Specify days or years' } };
test.each([
  ['30', '', { retention: { mode: 'GOVERNANCE', days: 30 }, faults: {} }],
  ['0', '2', { retention: { mode: 'GOVERNANCE', years: 2 }, faults: {} }],
  ['', '', missing],
  ['0', '0', missing],
  ['-5', '0', missing],
  ['1.5', '', { faults: { days: 'Enter a whole number' } }],
  ['30', '2', { faults: { years: 'Specify days or years, not both' } }],
])('%j days and %j years', (days, years, checked) => {
  expect(checkRetention({ mode: 'GOVERNANCE', days, years })).toEqual(checked);
});
