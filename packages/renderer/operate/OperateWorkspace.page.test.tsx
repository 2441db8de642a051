import type { AuditEntry } from '@corvane/bridge/workbench/audit.ts';
import type { ProfileGuard } from '@corvane/bridge/workbench/profileGuard.ts';
import type { RecentChange } from '@corvane/bridge/workbench/undo.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { savedAccountsStore } from '../connections/index.ts';
import { answerApi, expectAccessible, inWindow, review, savedAccount } from '../testing/index.ts';
import { tools } from '../tools.ts';
import { QuestionHost } from '../ui/index.ts';
import { subscribeWindowEvent } from '../window/index.ts';
import { OperateWorkspace } from './OperateWorkspace.tsx';
import { recipes } from './recipes/recipes.ts';

const subject = { selectedBucket: 'photos', currentPath: '', onNavigate: vi.fn(), onOpenTool: vi.fn() };
const show = (section = 'guardrails') =>
  render(
    inWindow([
      <OperateWorkspace key="operate" section={section} request={undefined} {...subject} />,
      <QuestionHost key="questions" />,
    ]),
  );

const entries: AuditEntry[] = [
  { id: '2', operation: 'deleteObjects', resource: 'photos', status: 'failed', detail: 'AccessDenied' },
  { id: '1', operation: 'startFileUploads', resource: 'photos', status: 'success' },
].map((entry) => ({ timestamp: '2026-07-31T10:00:00Z', profile: 'work', ...entry }) as AuditEntry);

const changes: RecentChange[] = [
  { id: '7', at: 0, operation: 'deleteObjects', bucketName: 'photos', count: 2, keys: ['a', 'b'] },
];

let guards: Record<string, ProfileGuard>;
beforeEach(() => {
  guards = {};
  savedAccountsStore.setState({ accounts: [savedAccount('work'), savedAccount('shop', { label: 'Shop' })] });
  answerApi({
    zavuGuardGet: async () => ({ success: true, profile: 'work', guard: guards.work ?? { readOnly: false } }),
    zavuGuardList: async () => ({ success: true, guards }),
    async zavuGuardSet({ profile, readOnly }) {
      guards = { ...guards, [profile]: { readOnly } };
      return { success: true, guard: { readOnly }, running: ['file uploads'] };
    },
    async zavuGuardUnlock({ profile, minutes }) {
      const guard = { readOnly: true, unlockedUntil: Date.now() + minutes * 60_000 };
      guards = { ...guards, [profile]: guard };
      return { success: true, guard };
    },
    zavuUndoList: async () => ({ success: true, changes, elsewhere: 0, withoutVersions: [] }),
    zavuScansList: async () => ({ success: true, schedules: [] }),
    async zavuAuditList({ search = '' }) {
      const found = entries.filter(({ operation }) => operation.toLowerCase().includes(search));
      return { success: true, entries: found, total: found.length };
    },
  });
});

test('locks any saved account, says what runs on, and lets changes through for a while', async () => {
  await show();
  const lock = page.getByRole('switch', { name: 'Shop is read-only' });
  await lock.click();
  await expect.element(lock).toBeChecked();
  expect(guards).toEqual({ Shop: { readOnly: true } });
  await expect.element(page.getByText('The lock does not stop file uploads.')).toBeVisible();
  await expectAccessible();

  await page.getByRole('button', { name: 'Allow changes for…' }).click();
  await page.getByRole('menuitem', { name: '15 minutes' }).click();
  await page.getByRole('button', { name: 'Refuse changes again' }).click();
  await expect.element(page.getByRole('button', { name: 'Allow changes for…' })).toBeVisible();
  expect(guards).toEqual({ Shop: { readOnly: true } });
});

test('says that a damaged record refuses all changes, and begins a new one only after a question', async () => {
  const begin = vi.fn(async () => ({ success: true }) as const);
  answerApi({
    zavuGuardList: async () => ({ success: false, error: 'zavu-2026-workbench.json is damaged.' }),
    zavuGuardReset: begin,
  });
  await show();
  await expect.element(page.getByText('is damaged', { exact: false })).toBeVisible();
  await page.getByRole('button', { name: 'Begin a new record…' }).click();
  await page.getByRole('button', { name: 'Cancel' }).click();
  expect(begin).not.toHaveBeenCalled();
  await page.getByRole('button', { name: 'Begin a new record…' }).click();
  await page.getByRole('button', { name: 'Begin a new record', exact: true }).click();
  await expect.poll(() => begin.mock.calls).toHaveLength(1);
});

test('shows the log, in which an upload was only started', async () => {
  await show();
  await expect.element(page.getByRole('cell', { name: 'Started' })).toBeVisible();
  await expect.element(page.getByText('AccessDenied')).toBeVisible();
  await page.getByRole('searchbox', { name: 'Search the log' }).fill('delete');
  await expect.element(page.getByRole('cell', { name: 'Started' })).not.toBeInTheDocument();
  await expect.element(page.getByRole('cell', { name: 'Delete objects' })).toBeVisible();
});

test('takes a change back, and names what somebody has written since', async () => {
  const apply = vi.fn(async () => ({
    success: true as const,
    undone: 1,
    failed: [{ key: 'b', error: 'It has been written again since.' }],
  }));
  answerApi({ zavuUndoApply: apply });
  await show();
  await page.getByRole('button', { name: 'Undo' }).click();
  await expect.element(page.getByText('It has been written again since.')).toBeVisible();
  expect(apply).toHaveBeenCalledExactlyOnceWith({ id: '7' });
});

test('finds a file in any account, and names what it could not look through', async () => {
  const hit = { accountId: 'shop', accountLabel: 'Shop', bucketName: 'backup', key: 'a/report.pdf' };
  const search = vi.fn(async () => ({
    success: true as const,
    results: [{ ...hit, size: 1, lastModified: '', region: 'eu-west-1' }],
    accounts: [
      {
        ...hit,
        results: [],
        skippedBuckets: [{ bucketName: 'secret', error: 'AccessDenied' }],
        scannedObjects: 1,
        truncatedBuckets: [],
        indexedBuckets: [],
        listRequests: 1,
      },
    ],
  }));
  answerApi({ unifiedBucketsSearch: search });
  review.mockResolvedValue(true);
  await show('overview');
  await page.getByRole('checkbox', { name: 'work' }).click();
  await page.getByRole('searchbox', { name: "Part of a file's name" }).fill('report');
  await page.getByRole('button', { name: 'Search', exact: true }).click();
  await expect.element(page.getByText('Shop, secret: AccessDenied')).toBeVisible();
  expect(search).toHaveBeenCalledExactlyOnceWith({ pattern: 'report', accounts: [{ id: 'shop' }] });
  await expectAccessible();
  const shown: unknown[] = [];
  const end = subscribeWindowEvent('mirelo:show-folder', (folder) => shown.push(folder));
  await page.getByTitle('Show in its folder').click();
  end();
  expect(shown).toEqual([
    { bucket: 'backup', prefix: 'a/', reachedBy: { accountId: 'shop', region: 'eu-west-1' } },
  ]);
});

test('hands over where to work, and no key', async () => {
  const account = savedAccount('shop', {
    label: 'Shop',
    accessKeyId: 'AKIASHOP',
    endpointUrl: 'https://u:pass@s3.example/',
  });
  savedAccountsStore.setState({ accounts: [account] });
  await show('overview');
  const text = (page.getByLabelText('Text for a colleague').element() as HTMLTextAreaElement).value;
  expect(JSON.parse(text)).toEqual({
    profile: 'Shop',
    signIn: 'S3-compatible server',
    endpoint: 'https://s3.example',
    region: 'eu-west-1',
    bucket: 'photos',
    link: 'ondrith-corvane://bucket/photos?profile=Shop',
  });
});

test('every step of a recipe leads to a tool that there is', async () => {
  const places = Object.values(recipes).flatMap(({ steps }) => steps.map(({ place }) => place));
  const missing = places.filter((place) => 'tool' in place && !tools.some((tool) => tool.id === place.tool));
  expect(missing).toEqual([]);
  await show('recipes');
  await page.getByText('Make a bucket recoverable').click();
  await page.getByRole('button', { name: 'Versioning' }).click();
  expect(subject.onOpenTool).toHaveBeenLastCalledWith('bucket-settings', 'versioning');
});
