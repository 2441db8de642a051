/*
 * Renders the suggestion card in a browser and checks when it shows, what its buttons do and that
 * an answer outlasts the component. The answer lives in localStorage, which the tests share and
 * therefore clear before each run.
 */
import { beforeEach, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { expectAccessible } from '../../testing/index.ts';
import { subscribeWindowEvent } from '../../window/index.ts';
import { CostScanSuggestion } from './CostScanSuggestion.tsx';
import type { CostScanNudgeSituation } from './costScanNudge.ts';

/**
 * Must equal the key in costScanNudge.ts, or the clean-up would miss the stored answer.
 */
const key = 'mirelo:cost-scan-nudge';
const newUser: CostScanNudgeSituation = { firstRunBuild: {}, origin: 'new-install', hasBuckets: true };
const card = page.getByRole('region', { name: 'See what S3 is costing you' });

beforeEach(() => localStorage.removeItem(key));

it('opens the report with its review, and does not come back', async () => {
  const opened: unknown[] = [];
  const unsubscribe = subscribeWindowEvent('mirelo:open-money-leaks', (detail) => opened.push(detail));
  const screen = await render(<CostScanSuggestion {...newUser} />);
  await expectAccessible();
  // Without the exact match, "Scan" would also find the dismiss button, whose label contains the
  // word.
  await card.getByRole('button', { name: 'Scan', exact: true }).click();
  unsubscribe();
  expect(opened).toEqual([{ startWithReview: true }]);
  await expect.element(card).not.toBeInTheDocument();

  // A fresh mount has lost the component's state, so the card stays away because of the stored
  // answer alone.
  await screen.unmount();
  await render(<CostScanSuggestion {...newUser} />);
  await expect.element(card).not.toBeInTheDocument();
});

it.each(['Not now', 'Dismiss cost scan suggestion'])('goes away with "%s"', async (name) => {
  await render(<CostScanSuggestion {...newUser} />);
  await card.getByRole('button', { name }).click();
  await expect.element(card).not.toBeInTheDocument();
  expect(localStorage.getItem(key)).toBe('dismissed');
});

// Each row breaks one condition of a situation that otherwise shows the card.
it.each<[string, Partial<CostScanNudgeSituation>]>([
  ['after an update', { origin: 'upgrade' }],
  ['without a first run on record', { firstRunBuild: undefined }],
  ['without buckets', { hasBuckets: false }],
])('is not there %s', async (_, different) => {
  await render(<CostScanSuggestion {...newUser} {...different} />);
  await expect.element(card).not.toBeInTheDocument();
});
