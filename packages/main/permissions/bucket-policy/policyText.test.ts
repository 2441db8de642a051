/*
 * Checks that the text of a policy comes back untouched between its outer blanks, and that each
 * kind of fault gets its own code: no text, broken JSON or missing fields.
 */
import { expect, test } from 'vitest';
import { readPolicyText } from './policyText.ts';

const structure = "Policy must include 'Version' and 'Statement' fields.";

test('a policy stays as it was written, but for the blanks around it', () => {
  // Odd spacing, a line break and an escaped letter would all change if the policy were parsed and
  // written anew.
  const text = '{ "Statement":[ ],\r\n\t"Version" : "2012-10-17", "Id": "\\u0041  é" }';
  expect(readPolicyText(`\n\n ${text}\n`)).toBe(text);
});

// An empty Version is refused, but an empty Statement list is not, as the test above shows.
test.each([
  [undefined, 'policy is required.', 'InvalidParameter_Policy'],
  [{ Version: '2012-10-17', Statement: [] }, 'policy is required.', 'InvalidParameter_Policy'],
  [' \n', 'policy is required.', 'InvalidParameter_Policy'],
  ['{"Version": }', expect.stringMatching(/^Invalid JSON in policy: \S/), 'InvalidPolicy_JSON'],
  [' {} ', structure, 'InvalidPolicy_Structure'],
  ['null', structure, 'InvalidPolicy_Structure'],
  ['[{"Version":"2012-10-17","Statement":[]}]', structure, 'InvalidPolicy_Structure'],
  ['{"Version":"","Statement":[]}', structure, 'InvalidPolicy_Structure'],
])('%j is no policy', (sent, message, code) => {
  expect(() => readPolicyText(sent)).toThrow(expect.objectContaining({ message, code }));
});
