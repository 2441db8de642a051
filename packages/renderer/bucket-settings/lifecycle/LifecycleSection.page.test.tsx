/*
 * Drives the whole lifecycle section in a browser against an `api` whose bucket is the variable
 * `stored`. Tests play another user by assigning to `stored` while a review is open, and the fake
 * put then refuses what was based on the older rules. Each test begins with the rules "logs" and
 * "films", and looks at both the page and what was stored.
 */
import type { LifecycleRule } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow } from '../../testing/index.ts';
import { QuestionHost } from '../../ui/index.ts';
import { LifecycleSection } from './LifecycleSection.tsx';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const editor = page.getByRole('form');
const ruleId = page.getByRole('textbox', { name: 'Rule ID *' });

/**
 * Rules made here differ only in their ID and the prefix made from it, so a test can tell them
 * apart by ID.
 */
const ruleOf = (id: string): LifecycleRule => ({
  transitions: [],
  noncurrentVersionTransitions: [],
  id,
  status: 'Enabled',
  filter: { prefix: `${id}/` },
  expiration: { days: 30 },
});
const [logs, films, colleagues] = [ruleOf('logs'), ruleOf('films'), ruleOf('colleagues')];

/** What the bucket has, also by the hands of others. */
let stored: readonly LifecycleRule[];
const putBucketLifecycleConfiguration = vi.fn<typeof api.putBucketLifecycleConfiguration>();

beforeEach(async () => {
  stored = [logs, films];
  putBucketLifecycleConfiguration.mockReset().mockImplementation(async ({ seen, rules }) => {
    // Compares as text, so the order of the rules and of their keys counts. `seen` has to be the
    // rules exactly as they were answered.
    if (JSON.stringify(seen) !== JSON.stringify(stored))
      return { success: false, code: 'SettingsChanged', error: 'Changed elsewhere.' };
    // The copy shares no objects with the page and, having gone through JSON, has no keys that are
    // undefined.
    stored = JSON.parse(JSON.stringify(rules));
    return { success: true };
  });
  answerApi({
    getBucketLifecycleConfiguration: async () => ({ success: true, rules: [...stored] }),
    previewLifecycleCost: async () => ({
      success: true,
      plan: { source: 'inventory', complete: true, actions: [], warnings: [], priceCapturedAt: '2026-07-01' },
    }),
    putBucketLifecycleConfiguration,
  });
  await page.viewport(1400, 1000);
  await render(
    inWindow(
      // Beside the toasts, which would cover its buttons.
      <div style={{ marginLeft: 400 }}>
        <LifecycleSection bucketName="photos" />
        <QuestionHost />
      </div>,
    ),
  );
  // Waits for the first reading, so that each test finds both rules in the list.
  await expect.element(page.getByText('Lifecycle Rules (2)')).toBeVisible();
});

/**
 * The estimate has to be acknowledged anew in each review, which is why a test with two reviews
 * calls this twice.
 */
async function confirm() {
  await page.getByRole('checkbox', { name: 'Acknowledge lifecycle cost estimate' }).click();
  await button('Confirm exact change set').click();
}

test('changes one rule, once nothing is wrong with it', async () => {
  await button('Edit lifecycle rule films').click();
  await expect.element(ruleId).toHaveFocus();
  // Makes two faults at once: "logs" is the ID of the other rule, and "2 weeks" is no whole
  // number. Neither is looked for until the user submits.
  await ruleId.fill('logs');
  await editor.getByRole('textbox', { name: 'Expire after' }).first().fill('2 weeks');
  await button('Update Rule').click();
  await expect.element(page.getByText('Another rule of this bucket has this ID.')).toBeVisible();
  await expect.element(page.getByText('Enter a whole number.')).toBeVisible();
  await expect.element(ruleId).toHaveFocus();
  await expectAccessible();

  await ruleId.fill('films');
  await editor.getByRole('textbox', { name: 'Expire after' }).first().fill('14');
  await button('Update Rule').click();
  await confirm();
  await expect.element(page.getByText('after 14 days')).toBeVisible();
  expect(editor.query()).toBeNull();
  // The changed rule keeps its second place, and the rule beside it is untouched.
  expect(stored).toEqual([logs, { ...films, expiration: { days: 14 } }]);
});

test('adds a rule to those that others have added meanwhile', async () => {
  await button('Templates').click();
  await page.getByRole('menuitem', { name: 'Abort incomplete multipart uploads (7d)' }).click();
  await expect.element(ruleId).toHaveValue('abort-incomplete-multipart');
  await expect.element(ruleId).toHaveFocus();
  await editor.getByRole('button', { name: 'Add Rule' }).click();
  // The open review still rests on two rules while the bucket now has three. The first
  // confirmation is refused and the review begins again with the new rules; the second one saves
  // four.
  stored = [colleagues, ...stored];
  await confirm();
  await expect.element(page.getByText('This review begins with the new ones.')).toBeVisible();
  await confirm();
  await expect.element(page.getByText('Lifecycle Rules (4)')).toBeVisible();
  expect(stored.map(({ id }) => id)).toEqual(['colleagues', 'logs', 'films', 'abort-incomplete-multipart']);
});

test('writes nothing over a rule that others have changed meanwhile, and keeps what was typed', async () => {
  await button('Edit lifecycle rule films').click();
  await ruleId.fill('movies');
  await button('Update Rule').click();
  // Keeps the ID and changes the days, so the edited rule still has a successor: the notice says
  // "changed", not "removed".
  const theirs = { ...films, expiration: { days: 99 } };
  stored = [logs, theirs];
  await confirm();
  await expect.element(page.getByText('This rule has been changed elsewhere meanwhile')).toBeVisible();
  await expect.element(ruleId).toHaveValue('movies');
  await button('OK').click();
  // An outdated draft is not submitted, even with no fault in its fields. The focus goes to the
  // button that offers a way on.
  await button('Update Rule').click();
  await expect.element(button('Discard mine and edit the rule as it is now')).toHaveFocus();
  expect(stored).toEqual([logs, theirs]);

  // Starts a new draft from their rule, so the ID is "films" again and "movies" is gone.
  await button('Discard mine and edit the rule as it is now').click();
  await expect.element(ruleId).toHaveValue('films');
  await button('Cancel').click();
  await expect.element(button('Edit lifecycle rule films')).toHaveFocus();
});

test('removes a rule, and keeps what was typed for another until the user discards it', async () => {
  await button('Add Rule').click();
  await ruleId.fill('new');
  // The removal is of "logs" while the draft is for a new rule, so saving it must not close the
  // editor.
  await button('Delete lifecycle rule logs').click();
  await expect.element(page.getByText('Remove lifecycle rule logs')).toBeVisible();
  await confirm();
  await expect.element(page.getByText('Lifecycle Rules (1)')).toBeVisible();
  expect(stored).toEqual([films]);
  await expect.element(ruleId).toHaveValue('new');
  // The form differs from the one that was opened, so the editor asks before it takes another
  // rule.
  await button('Edit lifecycle rule films').click();
  await button('Discard').click();
  await expect.element(ruleId).toHaveValue('films');
  await expect.element(ruleId).toHaveFocus();
  await button('Cancel').click();
});
