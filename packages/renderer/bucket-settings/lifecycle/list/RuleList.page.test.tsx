/*
 * Renders the rule list in a real browser and reads what the user would see. One test compares the
 * full text of three cards, which cover the filter, the transitions and the endings. The other
 * scrolls through a long list to see that only a small part of it is in the page.
 */
import type { LifecycleRule } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { RuleList } from './RuleList.tsx';

/**
 * A locator looks the cards up anew each time, so it can be shared by the tests and used after
 * scrolling.
 */
const cards = page.getByRole('listitem');
/**
 * The fixed height and the overflow make this panel scroll, which leaves most of a long list out
 * of sight.
 */
const show = (rules: LifecycleRule[]) =>
  render(
    <div role="tabpanel" aria-label="Lifecycle" style={{ height: 500, overflow: 'auto' }}>
      <RuleList rules={rules} editedAt={-1} onEdit={vi.fn()} onRemove={vi.fn()} />
    </div>,
  );

/** As it is read: with blanks between the pieces. */
// biome-ignore lint/performance/useDomNodeTextContent: that has no blanks there
const textOf = (card: Element) => (card as HTMLElement).innerText.replace(/\s+/g, ' ');

test('says which objects each rule is for, and what happens to them', async () => {
  // The first rule has its transitions in the wrong order, a limit of 0 and a storage class
  // without a label. The second has no ID, an old prefix and dates instead of days.
  await show([
    {
      id: 'archive',
      filter: {
        and: {
          prefix: 'films/',
          tags: [
            { key: 'kind', value: 'raw' },
            { key: 'done', value: '' },
          ],
          objectSizeGreaterThan: 1536,
          objectSizeLessThan: 0,
        },
      },
      transitions: [
        { days: 90, storageClass: 'GLACIER' },
        { days: 30, storageClass: 'STANDARD_IA' },
      ],
      noncurrentVersionTransitions: [{ noncurrentDays: 7, storageClass: 'COLD_TIER' }],
      noncurrentVersionExpiration: { noncurrentDays: 1, newerNoncurrentVersions: 5 },
    },
    {
      status: 'Disabled',
      prefix: 'old/',
      transitions: [{ date: '2029-01-01T00:00:00.000Z', storageClass: 'GLACIER' }],
      expiration: { date: '2030-01-01T00:00:00.000Z' },
    },
    {
      id: 'halves',
      filter: { prefix: '' },
      expiration: { expiredObjectDeleteMarker: true },
      abortIncompleteMultipartUpload: { daysAfterInitiation: 7 },
    },
  ]);
  // Waits until the cards are there, because `elements()` below reads the page at once and does
  // not try again.
  await expect.element(page.getByRole('button', { name: 'Edit lifecycle rule 2' })).toBeVisible();
  // The steps come out as 30d before 90d, and COLD_TIER keeps its raw name.
  expect(cards.elements().map(textOf)).toEqual([
    'archive Enabled Prefix: films/ Tags: kind=raw, done= Size: ≥ 1.50 KB ≤ 0 B STANDARD 30d Standard-IA 90d Glacier Flexible Old versions: 7d COLD_TIER Expire old versions: after 1 day (keep 5 most recent)',
    'Rule 2 Disabled Prefix: old/ STANDARD 2029-01-01 Glacier Flexible Expire: 2030-01-01',
    'halves Enabled Whole bucket Expire: remove delete markers Abort incomplete multipart uploads after 7 days',
  ]);
});

test('mounts only what is in sight of 1,000 rules', async () => {
  await show(Array.from({ length: 1000 }, (_, index) => ({ id: `rule-${index}` })));
  await expect.element(page.getByText('rule-0', { exact: true })).toBeVisible();
  // Leaves room for some cards beyond the visible 500 pixels, but not for the whole list.
  expect(cards.elements().length).toBeLessThan(50);
  // Far more than the list's height; the browser stops at the end, where the last rule has to be
  // mounted.
  page.getByRole('tabpanel').element().scrollTo(0, 1_000_000);
  await expect.element(page.getByText('rule-999', { exact: true })).toBeVisible();
});
