/*
 * Mounts the cost dialog in a browser with a mocked `getBucketCost` and compares the text that it
 * shows. The mock's answer passes through the reading hook, the estimate and its note on age, so
 * the expected strings pin the rounding, the labels and their order together. Text of neighbouring
 * elements is joined without spaces, which is why labels and amounts run into each other. The
 * tests share the mock and the stores for credentials and locale, so what one test changes must be
 * put back before the next.
 */
import type { BucketCost } from '@corvane/bridge/cost/bucketCost.ts';
import type { Answer } from '@corvane/bridge/failure.ts';
import { useState } from 'react';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, holdTime, inWindow } from '../../testing/index.ts';
import { localeStore } from '../../window/index.ts';
import { BucketCostDialog } from './BucketCostDialog.tsx';

const getBucketCost = vi.fn<() => Promise<Answer<BucketCost>>>();
// The tests count calls and queue answers, so both must start empty. The initial credentials are
// put back as well, because the test of a compatible server changes them and the language test
// after it needs an estimate.
beforeEach(() => {
  getBucketCost.mockReset();
  answerApi({ getBucketCost });
  credentialsStore.setState({ ...credentialsStore.getInitialState(), accessKeyId: 'AKIA1' });
});

/**
 * Size and price are fillers that do not multiply to the cost; the dialog shows just the type and
 * the cost of a line.
 */
const line = (storageType: string, cost: number) => ({ storageType, cost, sizeBytes: 1, pricePerGB: 1 });
/**
 * Chosen for its edges: the fourth line is one more than the three types that are named, and an
 * age of 47.6 is still below 48, so it is told in hours and rounds to "48h" instead of becoming
 * "2d".
 */
const estimate: Answer<BucketCost> = {
  success: true,
  cost: 1234.5,
  sizeBytes: 1024 ** 3,
  currency: 'USD',
  region: 'eu-west-1',
  breakdown: [
    line('IntelligentTieringFAStorage', 1200),
    line('GlacierInstantRetrievalStorage', 30),
    line('StandardIAStorage', 4.5),
    line('StandardStorage', 0.00001),
  ],
  estimatedAt: '2026-12-31T12:00:00Z',
  metricStatus: 'fresh',
  metricLatestAt: '2026-12-29T12:24:00Z',
  metricAgeHours: 47.6,
};

const dialog = page.getByRole('dialog', { name: 'Bucket cost estimate' });
const screen = (isOpen = true) =>
  inWindow(<BucketCostDialog isOpen={isOpen} onOpenChange={() => {}} bucketName="photos" />);

test('names what a bucket costs and what of it costs most, and asks only while it is open', async () => {
  getBucketCost.mockResolvedValue(estimate);
  const { rerender } = await render(screen(false));
  expect(getBucketCost).not.toHaveBeenCalled();
  await rerender(screen());
  await expect
    .element(dialog)
    .toHaveTextContent('photosMonthly Cost$1,234.50CloudWatch reading from 48h ago');
  // "Total Size" follows directly on the amount for Standard-IA, which proves that the fourth
  // line, StandardStorage, was left out.
  await expect
    .element(dialog)
    .toHaveTextContent(
      'IT FAIntelligent-Tiering, Frequent Access$1,200.00Glacier IRInstant Retrieval$30.00Standard-IA$4.50Total Size1.00 GBRegioneu-west-1',
    );
  await expectAccessible();
});

// One case for each way of telling the age: 80 hours are 3.33 days and round to "3d", 0.4 falls
// under one hour, and null comes with the missing status, where a dash replaces the cost.
test.each([
  [
    { metricStatus: 'stale', metricAgeHours: 80 },
    'Monthly Cost$1,234.50Estimate is based on CloudWatch data from 3d',
  ],
  [{ metricAgeHours: 0.4 }, 'CloudWatch reading from <1h ago'],
  [
    {
      metricStatus: 'missing',
      metricAgeHours: null,
      metricLatestAt: null,
      sizeBytes: 0,
      cost: 0,
      breakdown: [],
    },
    "Monthly Cost—AWS hasn't published storage metrics for this bucket yet.BucketSizeBytes is reported",
  ],
] as const)('says how old the figures are: %o', async (freshness, text) => {
  getBucketCost.mockResolvedValue({ ...estimate, ...freshness } as Answer<BucketCost>);
  await render(screen());
  await expect.element(dialog).toHaveTextContent(text);
  // Just the missing case sets the age to null. It must show a dash for the size even though
  // `sizeBytes` is 0, while the others must show the date of the metric.
  const isMissing = freshness.metricAgeHours === null;
  await expect.element(dialog).toHaveTextContent(isMissing ? 'Total Size—' : 'AWS metric date');
});

test('a failure says why, and can be tried again', async () => {
  getBucketCost.mockResolvedValueOnce({
    success: false,
    error: 'Ada may not read metrics.',
    code: 'AccessDenied',
  });
  await render(screen());
  const failure = 'Cost data is unavailable for this bucket.Ada may not read metrics.';
  await expect.element(page.getByRole('alert')).toHaveTextContent(failure);
  // The good answer has to be queued before the click, since the click asks at once.
  getBucketCost.mockResolvedValueOnce(estimate);
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect.element(dialog).toHaveTextContent('$1,234.50');
});

/**
 * Holds the open state itself, so that Escape can really close the dialog and the button can open
 * it again under the same query cache.
 */
function Reopened() {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <button type="button" onClick={() => setOpen(true)}>
        Open
      </button>
      <BucketCostDialog isOpen={isOpen} onOpenChange={setOpen} bucketName="photos" />
    </>
  );
}

test('an estimate lasts for an hour, and stays when there is no newer one', async () => {
  holdTime();
  getBucketCost.mockResolvedValueOnce(estimate);
  await render(inWindow(<Reopened />));
  const open = async () => {
    await page.getByRole('button', { name: 'Open' }).click();
    await expect.element(dialog).toHaveTextContent('$1,234.50');
  };
  // Closes with the keyboard, waits until the dialog is gone, and only then moves the held clock
  // on; 55 minutes are 3,300,000 ms.
  const closeFor = async (minutes: number) => {
    await userEvent.keyboard('{Escape}');
    await expect.element(dialog).not.toBeInTheDocument();
    await vi.advanceTimersByTimeAsync(minutes * 60_000);
  };
  await open();
  await closeFor(55);
  await open();
  expect(getBucketCost).toHaveBeenCalledOnce();
  // The estimate is now 55 + 70 = 125 minutes old: past the hour in which it counts as fresh, but
  // well within the 24 hours for which it is kept.
  await closeFor(70);
  // Not `Once`, so a repeated request fails too. `open` still expects the old amount, next to the
  // notice.
  getBucketCost.mockResolvedValue({
    success: false,
    error: 'Ada may not read metrics.',
    code: 'AccessDenied',
  });
  await open();
  const notice = 'The estimate could not be calculated again.Ada may not read metrics.';
  await expect.element(dialog).toHaveTextContent(notice);
});

test('on a compatible server nothing is asked', async () => {
  credentialsStore.setState({ endpointUrl: 'https://storage.example' });
  await render(screen());
  await expect.element(dialog).toHaveTextContent('The estimate knows AWS only.');
  expect(getBucketCost).not.toHaveBeenCalled();
});

test('speaks the language of the window', async () => {
  // Registered before the locale changes, so English comes back even if an expectation fails.
  onTestFinished(() => localeStore.getState().setLocale('en'));
  localeStore.getState().setLocale('es');
  getBucketCost.mockResolvedValue(estimate);
  await render(screen());
  // The shared `dialog` locator looks for the English title and would find nothing here.
  const shown = page.getByRole('dialog', { name: 'Estimación de costes del bucket' });
  await expect.element(shown).toHaveTextContent('Lectura de CloudWatch de hace 48 h');
});
