/*
 * Runs the preview with nothing mocked, so merging, formatting and line comparison are checked
 * together. One test adds a rule to a bucket that has one and rebuilds both texts from the diff.
 * The other begins with no rules, then feeds the result back in, where the same fix must change
 * nothing.
 */
import type { LifecycleRule } from '@aws-sdk/client-s3';
import type { LifecycleFix } from '@corvane/bridge/bucket-settings/lifecycleFixes.ts';
import { expect, it } from 'vitest';
import { buildLifecycleFixPreview } from './buildLifecycleFixPreview.ts';
import { lifecycleFingerprint } from './canonicalForm.ts';

const fix: LifecycleFix = { kind: 'abort-mpu', days: 7 };
/**
 * Its members stand in another order than in the text expected below, so that text proves the
 * sorting too.
 */
const once: LifecycleRule = {
  Expiration: { Date: new Date('2030-01-02') },
  Filter: { Prefix: 'once/' },
  Status: 'Enabled',
  ID: 'once',
};

it('shows the configuration that a bucket would get, and what is new in it', () => {
  const preview = buildLifecycleFixPreview([once], 'varies_by_storage_class', fix);
  expect(preview).toMatchObject({
    fix,
    noop: false,
    ruleId: 'corvane-money-leaks-abort-incomplete-multipart',
    existingRuleCount: 1,
    resultingRuleCount: 2,
    fingerprint: lifecycleFingerprint([once], 'varies_by_storage_class'),
  });
  expect(preview.beforeJson).toBe(`{
  "TransitionDefaultMinimumObjectSize": "varies_by_storage_class",
  "Rules": [
    {
      "ID": "once",
      "Status": "Enabled",
      "Filter": {
        "Prefix": "once/"
      },
      "Expiration": {
        "Date": "2030-01-02T00:00:00.000Z"
      }
    }
  ]
}`);
  // Without the 'add' lines a diff is the text before, and without the 'remove' lines the text
  // after.
  const textWithout = (type: string) =>
    preview.diff
      .filter((line) => line.type !== type)
      .map(({ text }) => text)
      .join('\n');
  expect(textWithout('add')).toBe(preview.beforeJson);
  expect(textWithout('remove')).toBe(preview.afterJson);
  expect(JSON.parse(preview.afterJson).Rules[1]).toEqual(JSON.parse(preview.addedRuleJson!));
});

it('shows all as new in a bucket without rules, and nothing where nothing changes', () => {
  const first = buildLifecycleFixPreview([], undefined, fix);
  expect(first).toMatchObject({
    beforeJson: '(no lifecycle configuration)',
    existingRuleCount: 0,
    resultingRuleCount: 1,
  });
  // With nothing before, each line is an added one, and no empty line counts as removed.
  expect(first.diff).toEqual(first.afterJson.split('\n').map((text) => ({ type: 'add', text })));

  const { Rules } = JSON.parse(first.afterJson);
  // The fix's rule holds no date, so it survives the way through JSON and is found again.
  const again = buildLifecycleFixPreview(Rules, undefined, fix);
  expect(again).toMatchObject({ noop: true, addedRuleJson: null, diff: [], beforeJson: first.afterJson });
  expect(again.afterJson).toBe(first.afterJson);
});
