/*
 * Drives the section for table buckets through the whole sidebar in a browser, with the listing
 * call answered by a mock. Before each test the shared stores go back to a signed-in user in
 * eu-west-1 without an endpoint, and the interface shows everything. The mock answers by Region,
 * so changing `regionStore` alone alters what is listed. Each test then changes a store or the
 * mock's answer and waits for the section to follow.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore, regionStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow } from '../../testing/index.ts';
import { interfaceModeStore, subscribeWindowEvent } from '../../window/index.ts';
import { TestSidebar } from './TestSidebar.tsx';

const arn = 'arn:aws:s3tables:eu-west-1:123456789012:bucket/analytics';
const onViewModeChange = vi.fn(async () => true);
const list = vi.fn();
const show = (isOpen = true) =>
  render(inWindow(<TestSidebar isOpen={isOpen} onViewModeChange={onViewModeChange} />));
const section = page.getByRole('region', { name: 'Table Buckets' });

beforeEach(() => {
  credentialsStore.setState({ accessKeyId: 'AKIA1', buckets: ['photos'], endpointUrl: undefined });
  regionStore.setState({ region: 'eu-west-1' });
  interfaceModeStore.getState().showEverything();
  // `mockReset` drops the answer that a test before has set, such as a failure. Then eu-west-1 has
  // one bucket and any other Region has none.
  list.mockReset().mockImplementation(async ({ region }) => ({
    success: true,
    buckets: region === 'eu-west-1' ? [{ arn, name: 'analytics' }] : [],
  }));
  answerApi({ zavuTablesListBuckets: list });
});

test('lists the table buckets of the Region, and opens one in Build', async () => {
  const opened: unknown[] = [];
  const end = subscribeWindowEvent('mirelo:open-powerhouse', (detail) => opened.push(detail));
  await show();
  await page.getByRole('button', { name: 'Open table bucket analytics' }).click();
  await expect.poll(() => opened).toEqual([{ section: 'lakehouse', tableBucketArn: arn }]);
  end();
  expect(onViewModeChange).toHaveBeenCalledWith('build');
  await expectAccessible();
  regionStore.setState({ region: 'eu-north-1' });
  await expect.element(section).toHaveTextContent('No table buckets in eu-north-1.');
});

test('a list that may not be read says so, and any other failure is an alert', async () => {
  list.mockResolvedValue({
    success: false,
    error: 'User: x is not authorized to perform this',
    code: 'AccessDeniedException',
  });
  await show();
  await expect.element(section).toHaveTextContent('Table buckets are hidden because this profile');
  expect(section.getByRole('alert').query()).toBeNull();
  // The section stays mounted here; only the next answer differs, so the new error appears once
  // Refresh has asked again.
  list.mockResolvedValue({ success: false, error: 'S3 Tables is on fire', code: 'Broken' });
  await page.getByRole('button', { name: 'Refresh table buckets' }).click();
  await expect.element(section.getByRole('alert')).toHaveTextContent('S3 Tables is on fire');
});

test('is not there on a server of another kind, nor before somebody has signed in', async () => {
  answerApi({ compatibleEndpointAnalyze: async () => ({ success: false, error: 'unknown' }) as never });
  credentialsStore.setState({ endpointUrl: 'https://minio.example' });
  await show();
  // Waiting for this heading proves that the sidebar is drawn; otherwise the absence checked next
  // could be that of an empty page.
  await expect.element(page.getByRole('heading', { name: 'Buckets' })).toBeVisible();
  expect(section.query()).toBeNull();
  // `true` replaces the state instead of merging into it, so nothing that `beforeEach` set is
  // left.
  credentialsStore.setState(credentialsStore.getInitialState(), true);
  expect(section.query()).toBeNull();
  expect(list).not.toHaveBeenCalled();
});
