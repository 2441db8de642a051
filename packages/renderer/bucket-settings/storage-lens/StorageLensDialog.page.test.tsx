/*
 * Runs the whole dialog in a browser against a faked `api`. The fakes answer from `dashboards`,
 * `configuration` and `points`, and the changing ones write back to `dashboards`, so a list read
 * after a change shows its effect. `beforeEach` sets all of this anew, and a test then alters what
 * it needs before the dialog asks for it. The tests check both what the user sees and what was
 * sent, above all the Region and the review.
 */
import type {
  StorageLensConfiguration,
  StorageLensDashboard,
  StorageLensPoint,
} from '@corvane/bridge/bucket-settings/storageLens.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, choose, expectAccessible, inWindow, review } from '../../testing/index.ts';
import { StorageLensDialog } from './StorageLensDialog.tsx';

const dashboard = page.getByRole('combobox', { name: 'Dashboard' });
const dialog = page.getByRole('dialog', { name: 'S3 Storage Lens' });
const button = (name: string) => page.getByRole('button', { name, exact: true });

const list = vi.fn<typeof api.storageLensList>();
const metrics = vi.fn<typeof api.storageLensMetrics>();
const put = vi.fn<typeof api.storageLensPut>();
const create = vi.fn<typeof api.storageLensCreate>();
const remove = vi.fn<typeof api.storageLensDelete>();
/**
 * The fakes look at these three when they are called, not when they are set up, so a test can
 * reassign them between two steps.
 */
let dashboards: StorageLensDashboard[];
let configuration: StorageLensConfiguration & { AccountLevel: object };
let points: StorageLensPoint[];

/**
 * Midnight in UTC, the zone in which the days are formatted. In a local zone west of it, the label
 * would show the day before.
 */
const point = (day: string, value: number | null) => ({
  timestamp: `${day}T00:00:00.000Z`,
  value,
  unit: 'Bytes',
});
/**
 * What requests for this dashboard must carry: its own home Region, not the connected one.
 */
const ofTeam = { configId: 'team', region: 'eu-west-1' };

beforeEach(() => {
  // Deliberately another Region than the home of `team`, so that a request sent to the connected
  // Region fails the test.
  credentialsStore.setState({ ...credentialsStore.getInitialState(), region: 'us-east-1' });
  dashboards = [
    { id: 'default-account-dashboard', isEnabled: true, homeRegion: 'us-east-1' },
    { id: 'team', isEnabled: true, homeRegion: 'eu-west-1' },
  ];
  // Has no `DataExport`, so a dashboard counts as not publishing unless a test adds that part.
  configuration = { Id: 'team', IsEnabled: true, AccountLevel: { BucketLevel: {} } };
  points = [];
  // Reviews are agreed to unless a test says otherwise.
  review.mockReset().mockResolvedValue(true);
  list.mockReset().mockImplementation(async () => ({ success: true, configurations: dashboards }));
  metrics.mockReset().mockImplementation(async ({ metricName }) => ({ success: true, metricName, points }));
  // Changes the list alone; `configuration` keeps its `IsEnabled`, which lets the first test
  // derive the expected request from it.
  put.mockReset().mockImplementation(async ({ configId, configuration: { IsEnabled } }) => {
    dashboards = dashboards.map((each) => (each.id === configId ? { ...each, isEnabled: IsEnabled! } : each));
    return { success: true };
  });
  // Appends the dashboard under the Region it was sent with, so that the form's result can be
  // found in the next list.
  create.mockReset().mockImplementation(async ({ spec: { id, enabled }, region }) => {
    dashboards = [...dashboards, { id, isEnabled: enabled, homeRegion: region }];
    return { success: true, configuration, homeRegion: region! };
  });
  remove.mockReset().mockImplementation(async ({ configId }) => {
    dashboards = dashboards.filter(({ id }) => id !== configId);
    return { success: true };
  });
  answerApi({
    storageLensList: list,
    storageLensMetrics: metrics,
    storageLensGet: async () => ({ success: true, configuration }),
    storageLensPut: put,
    storageLensCreate: create,
    storageLensDelete: remove,
  });
});

const show = () => render(inWindow(<StorageLensDialog open onOpenChange={() => {}} />));

test("draws a metric from the dashboard's home Region, and switches the dashboard there", async () => {
  // The day in the middle has no figure. The chart's name must still run from the 29th to the
  // 31st, and the latest value is 1536 / 1024 = 1.50 KB.
  points = [point('2026-12-29', 1024), point('2026-12-30', null), point('2026-12-31', 1536)];
  await show();
  await choose('Dashboard', 'team enabled eu-west-1');
  await expect.element(dialog).toHaveTextContent('Latest (Storage size)1.50 KBDec 31, 2026');
  await expect.element(dialog).toHaveTextContent('Daily, last 14d · home Region eu-west-1');
  const chart = page.getByRole('img', {
    name: 'Storage size, Dec 29, 2026: 1.00 KB to Dec 31, 2026: 1.50 KB',
  });
  await expect.element(chart).toBeVisible();
  await expectAccessible();
  // The fake returns the same points for every metric, so 1536 now has to appear as a plain count.
  await choose('Metric', 'Object count');
  await choose('Period', 'Last 7 days');
  await expect.element(dialog).toHaveTextContent('Latest (Object count)1,536');
  expect(metrics).toHaveBeenLastCalledWith({ ...ofTeam, metricName: 'ObjectCount', days: 7 });

  await button('Disable').click();
  await expect.element(page.getByText('Storage Lens "team" disabled.')).toBeVisible();
  await expect.element(button('Enable')).toBeVisible();
  // The configuration goes back whole with one field changed. Had it been sent in part,
  // `AccountLevel` would be missing here.
  const switchedOff = { ...configuration, IsEnabled: false };
  expect(put).toHaveBeenCalledExactlyOnceWith({ ...ofTeam, configuration: switchedOff });
  // Switching asks for no review, unlike creating and deleting.
  expect(review).not.toHaveBeenCalled();
});

test('tells a dashboard that publishes nothing from one whose metrics are still to come', async () => {
  // With neither points nor `DataExport`, the lack of figures is put down to the dashboard not
  // publishing.
  await show();
  await expect.element(page.getByText('This dashboard does not publish to CloudWatch')).toBeVisible();
  // Has to be set before `team` is chosen, as that is when its configuration is read. The answer
  // for the default dashboard is cached under another key and does not serve here.
  configuration = { ...configuration, DataExport: { CloudWatchMetrics: { IsEnabled: true } } };
  await choose('Dashboard', 'team enabled eu-west-1');
  await expect.element(dialog).toHaveTextContent('no data yet');
  await expect.element(dialog).toHaveTextContent('The first metrics appear within 48 hours.');
});

test('keeps a dashboard as it is that has a setting which would be lost', async () => {
  // Replaces this one answer; the list still comes from `beforeEach`.
  answerApi({ storageLensGet: async () => ({ success: true, configuration, unknownPart: 'Forecast' }) });
  await show();
  await button('Disable').click();
  await expect.element(page.getByText(/a setting that Corvane does not know, “Forecast”/)).toBeVisible();
  // The unknown setting has to stop the change before anything is written, not after.
  expect(put).not.toHaveBeenCalled();
});

test('makes a dashboard after the review, once nothing is wrong with it', async () => {
  await show();
  await button('Create configuration').click();
  const form = page.getByRole('form', { name: 'Create Storage Lens configuration' });
  await expect.element(form).toHaveTextContent('New dashboard · home Region us-east-1');
  // Typed without a click, so this relies on the name field having the focus when the form opens.
  // The blank inside makes the name invalid.
  await userEvent.keyboard('a b');
  await page.getByRole('radio', { name: 'Selected buckets' }).click();
  await button('Create dashboard').click();
  await expect.element(page.getByText(/^Dashboard name must be/)).toBeVisible();
  await expect.element(page.getByText('List at least one bucket.')).toBeVisible();
  await expectAccessible();
  // Both faults show at once, and a faulty form does not get as far as the review.
  expect(review).not.toHaveBeenCalled();

  // The blanks around the name must be gone in the request and in the message below.
  await page.getByLabelText('Dashboard name').fill(' studio ');
  await page.getByLabelText('Buckets to include').fill('films, photos');
  await page.getByRole('checkbox', { name: 'Activity metrics' }).click();
  await expect.element(form).toHaveTextContent('billed monthly per million objects');
  await page.getByLabelText(/^Export destination/).fill('reports');
  // Fails once. The second click then succeeds without filling in anything again, which shows that
  // the form kept its values.
  create.mockResolvedValueOnce({ success: false, error: 'Not for Ada.' });
  await button('Create dashboard').click();
  await expect.element(form.getByRole('alert')).toHaveTextContent('Not for Ada.');
  await button('Create dashboard').click();
  await expect.element(page.getByText(/^Storage Lens "studio" created. It does not publish/)).toBeVisible();
  await expect.element(form).not.toBeInTheDocument();
  // The new dashboard is chosen straight away, in place of the default one.
  await expect.element(dashboard).toHaveTextContent('studio');
  // The prefix was left empty, so `export` has none.
  expect(create).toHaveBeenLastCalledWith({
    spec: {
      id: 'studio',
      enabled: true,
      scope: { type: 'buckets', buckets: ['films', 'photos'] },
      activityMetrics: true,
      advancedMetrics: false,
      export: { bucket: 'reports', format: 'CSV' },
    },
    region: 'us-east-1',
  });
  // Activity metrics alone make the creation billed. The target ends in a bare slash because there
  // is no prefix.
  expect(review).toHaveBeenLastCalledWith({
    operation: 's3-storage-lens',
    region: 'us-east-1',
    resource: 'storage-lens://studio',
    usage: { recurringMonthly: true },
    permissions: [
      's3:GetStorageLensConfiguration',
      's3:PutStorageLensConfiguration',
      'sts:GetCallerIdentity',
    ],
    details: [
      'Creates dashboard "studio" (enabled) in us-east-1 covering 2 selected bucket(s).',
      'Advanced metrics are enabled: billed monthly per object monitored.',
      'Exports daily CSV metrics to s3://reports/ (the bucket policy must allow Storage Lens to write).',
    ],
  });
});

test('deletes a dashboard once that was confirmed and reviewed, but never the default one', async () => {
  await show();
  // The default dashboard is the one chosen at first. The button is marked by `aria-disabled`, so
  // this looks at that attribute.
  await expect.element(button('Delete')).toHaveAttribute('aria-disabled', 'true');
  await choose('Dashboard', 'team enabled eu-west-1');
  await button('Delete').click();
  // Declines just the next review: the user confirms in the dialog, yet nothing may be deleted.
  // The second round gets the usual consent.
  review.mockResolvedValueOnce(false);
  await button('Delete dashboard').click();
  await expect.element(page.getByText(/^Storage Lens deletion canceled/)).toBeVisible();
  expect(remove).not.toHaveBeenCalled();
  await button('Delete').click();
  await button('Delete dashboard').click();
  await expect.element(page.getByText('Storage Lens "team" was deleted.')).toBeVisible();
  // With `team` gone from the list, the choice falls back to the default dashboard.
  await expect.element(dashboard).toHaveTextContent('default-account-dashboard');
  expect(remove).toHaveBeenCalledExactlyOnceWith(ofTeam);
});

test('on a read-only profile nothing can be made or deleted', async () => {
  answerApi({ zavuGuardGet: async () => ({ success: true, profile: 'shop', guard: { readOnly: true } }) });
  await show();
  await expect.element(page.getByText(/^Read-only profile: creating and deleting/)).toBeVisible();
  for (const name of ['Create configuration', 'Delete'])
    await expect.element(button(name)).toHaveAttribute('aria-disabled', 'true');
  // Switching a dashboard stays possible on a read-only profile.
  await expect.element(button('Disable')).toBeEnabled();
});

test('says why there is nothing to see', async () => {
  // Fails once, so that "Try again" gets the usual list. The alert has to name the permission that
  // is lacking.
  list.mockResolvedValueOnce({ success: false, error: 'Not for Ada.', code: 'AccessDenied' });
  const { unmount } = await show();
  await expect.element(page.getByRole('alert')).toHaveTextContent('s3:ListStorageLensConfigurations');
  // Set up before the retry: figures are read for a dashboard, so they are first asked for once
  // the list has arrived.
  metrics.mockResolvedValueOnce({ success: false, error: 'No figures for Ada.', code: 'AccessDenied' });
  await button('Try again').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('No figures for Ada.');
  // Otherwise two dialogs would be on the page, and the queries below could match the old one.
  await unmount();

  // Forgets the calls made so far but keeps the answer, so the last check counts those of the
  // second dialog alone.
  list.mockClear();
  // An endpoint of one's own stands for a server other than AWS.
  credentialsStore.setState({ endpointUrl: 'https://storage.example' });
  await show();
  await expect.element(page.getByText('Storage Lens needs AWS')).toBeVisible();
  expect(list).not.toHaveBeenCalled();
});
