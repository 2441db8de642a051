/*
 * Drives the whole dialog against a mocked API: a manual scan from start to findings, scans that
 * ended badly, a schedule, and a read-only profile. The answers come from variables that a test
 * changes while the dialog is open, and progress news is sent by hand to the listeners that the
 * dialog has registered. A test therefore sets the new answer first and sends the news or clicks
 * afterwards, because that is what makes the dialog read again.
 */
import type { PiiFinding } from '@corvane/bridge/security-scan/findings.ts';
import type { PiiProgressEvent, PiiScan, PiiScanRecord } from '@corvane/bridge/security-scan/scans.ts';
import type { ScheduledScan } from '@corvane/bridge/security-scan/schedules.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow, readOnlyProfile, review } from '../testing/index.ts';
import { SecurityScannerDialog } from './SecurityScannerDialog.tsx';

const success = true as const;
/**
 * A finished scan without findings; the tests spread it and change what they need. The id is the
 * same as the `runId` of the finding and of the progress news.
 */
const scan: PiiScan = {
  id: 's1',
  bucket: 'photos',
  region: 'us-east-1',
  startedAt: 0,
  status: 'success',
  totalObjectsScanned: 1234,
  totalFindings: 0,
  totalBytesSampled: 2048,
};
/**
 * A secret, which can be listed but has no button to fix it. The test for read-only profiles turns
 * it into a public ACL to get that button.
 */
const finding: PiiFinding = {
  id: 'f1',
  runId: 's1',
  bucket: 'photos',
  key: 'deploy/.env',
  versionId: '',
  severity: 'high',
  category: 'secret_aws_access_key',
  detector: 'AWS access key ID',
  evidence: 'AKIA************Z7Q2',
  bytePosition: 18,
  status: 'open',
  createdAt: 0,
};
const dialog = page.getByRole('dialog');
const button = (name: string) => dialog.getByRole('button', { name, exact: true });
let scans: PiiScan[];
let listeners: Set<(news: PiiProgressEvent) => void>;
/**
 * Goes through a copy, because a listener may remove itself or add another while it is called, and
 * a Set would also visit those added meanwhile.
 */
const tell = (news: PiiProgressEvent) => {
  for (const listener of [...listeners]) listener(news);
};

// Fresh variables and answers for each test. The functions below read `scans` when they are
// called, so assigning a new array is enough to change the next answer.
beforeEach(() => {
  review.mockReset().mockResolvedValue(true);
  scans = [];
  listeners = new Set();
  answerApi({
    zavuScansList: async () => ({ success, schedules: [] }),
    piiListScans: async () => ({ success, scans }),
    // One row stands for a list of 250. The total, not the number of rows, gives the '1–100 of
    // 250' that is expected below.
    piiListFindings: async () => ({ success, rows: [finding], totalMatched: 250 }),
    piiGetFindingCounts: async () => ({
      success,
      counts: {
        total: 250,
        high: 1,
        medium: 0,
        low: 249,
        byCategory: [{ category: finding.category, count: 1 }],
      },
    }),
    // Returns the function that unsubscribes, so `listeners` holds just those that are still
    // registered.
    onPiiProgress: (listener) => {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  });
});

const open = () =>
  render(
    inWindow(
      <SecurityScannerDialog isOpen onOpenChange={() => {}} bucketName="photos" currentPath="deploy/" />,
    ),
  );
/**
 * The record of a scan is stored as JSON text within the scan, so the test has to write it in that
 * form.
 */
const withRecord = (record: Partial<PiiScanRecord>) => ({ ...scan, optionsJson: JSON.stringify(record) });

test('scans the folder that is shown, tells how far it is, and then what it found', async () => {
  // Puts the running scan in the list before it answers, so that a list read after the start
  // already has it and the dialog can offer 'Stop scan'.
  const start = vi.fn(async () => {
    scans = [{ ...scan, status: 'running' }];
    return { success, runId: 's1' };
  });
  answerApi({ piiStartScan: start });
  await open();
  await expect.element(dialog).toHaveTextContent('Not scanned yet');
  await expectAccessible(dialog.element());
  await button('Start scan').click();
  await expect.element(button('Stop scan')).toBeVisible();
  // The prefix is the `currentPath` that the dialog was opened with; the other values are what the
  // form holds when nobody has changed it.
  const options = { prefix: 'deploy/', maxObjects: 5000, checkObjectAcls: true, includeLowSeverity: true };
  expect(start).toHaveBeenCalledExactlyOnceWith({ bucket: 'photos', region: expect.any(String), options });

  const news = { runId: 's1', bucket: 'photos' };
  tell({ ...news, phase: 'sampling', objectsScanned: 500, objectsTotal: 1234, findings: 2, currentKey: 'a' });
  // The end of a scan in another bucket must not touch this one, whose progress is still expected
  // in the next line.
  tell({ runId: 's2', bucket: 'other', phase: 'done' });
  await expect.element(dialog).toHaveTextContent('500 of 1,234 objects');
  // Changed before the news of the end. The dialog shows findings only when the first scan in the
  // list is no longer running, so it has to find the finished one when it reads again.
  scans = [{ ...scan, totalFindings: 250 }];
  tell({ ...news, phase: 'done', message: 'Scanned 1,234 objects, 250 findings.' });
  await expect.element(page.getByText('Scanned 1,234 objects, 250 findings.')).toBeVisible();
  await expect.element(dialog).toHaveTextContent('deploy/.envAKIA************Z7Q2 at byte 18');
  await expect.element(dialog).toHaveTextContent('1–100 of 250');
  await expect.element(button('Low 249')).toBeVisible();
  // The finding shown is a secret, and for that no fix is offered.
  await expect.element(dialog.getByRole('button', { name: /^Fix:/ })).not.toBeInTheDocument();
  await expectAccessible(dialog.element());
});

// Each of these scans has no findings, which alone could look like a good result. The dialog must
// say why that proves little, and still tell how many objects were looked at.
test.each<[string, PiiScan, string]>([
  [
    'left something out',
    withRecord({ hasMoreObjects: true, notChecked: ['Bucket ACL'] }),
    'Not everything was looked at',
  ],
  ['failed', { ...scan, status: 'failed', error: 'The disk is full.' }, 'The scan failedThe disk is full.'],
  ['was stopped', { ...scan, status: 'cancelled' }, 'The scan was stopped'],
])('gives no all-clear for a scan that %s', async (_, ended, told) => {
  scans = [ended];
  await open();
  await expect.element(dialog).toHaveTextContent(told);
  await expect.element(dialog).toHaveTextContent('1,234 objects looked at');
});

test('scans by schedule, tells what has become public since, and pauses', async () => {
  // Empty at first, so that the dialog opens without a schedule and the switch creates one.
  let schedules: ScheduledScan[] = [];
  const schedule: ScheduledScan = {
    bucket: 'photos',
    region: 'eu-west-1',
    cadenceHours: 168,
    enabled: true,
    nextRunAt: new Date(Date.now() + 1e6).toISOString(),
  };
  const change = vi.fn(async () => ({ success, schedule }));
  answerApi({ zavuScansList: async () => ({ success, schedules }), zavuScansSchedule: change });
  await open();
  await button('Scheduled scans').click();
  await dialog.getByRole('combobox', { name: 'How often' }).click();
  await page.getByRole('option', { name: 'Every week' }).click();
  const control = dialog.getByRole('switch', { name: 'Scan again by itself' });
  // Set before the click on the switch: what the dialog shows afterwards comes from this list,
  // which has more than the bare schedule that `change` returns.
  schedules = [
    {
      ...schedule,
      lastStatus: 'waiting-auth',
      lastError: 'Sign in to work to resume this overdue scan.',
      lastSuccessfulRunId: 's1',
      comparisonRunId: 's0',
      newlyPublicCount: 3,
      resolvedPublicCount: 1,
      publicDiffSample: ['[bucket] Public bucket policy', 'a.txt'],
    },
  ];
  await control.click();
  await expect.element(dialog).toHaveTextContent('Every week3 newly public');
  expect(change).toHaveBeenCalledExactlyOnceWith({ bucket: 'photos', region: '', cadenceHours: 168 });
  expect(review).toHaveBeenCalledOnce();
  // Three are newly public but the sample names two, which leaves 'and 1 more'.
  await expect
    .element(dialog)
    .toHaveTextContent(
      /3 new exposures since the scan before 1 exposure closed\.\[bucket\] Public bucket policya\.txtand 1 more/,
    );
  await expectAccessible(dialog.element());
  await control.click();
  // Pausing sends the Region of the stored schedule and `enabled`, without a new interval.
  expect(change).toHaveBeenLastCalledWith({ bucket: 'photos', region: 'eu-west-1', enabled: false });
  // Still the one review from switching on: pausing asks for none.
  expect(review).toHaveBeenCalledOnce();

  // This scan was not started with the button here. The news alone must make the dialog read the
  // list and show it as running.
  scans = [{ ...scan, status: 'running' }];
  tell({ runId: 's1', bucket: 'photos', phase: 'starting', message: 'Starting scan…' });
  await expect.element(button('Stop scan')).toBeVisible();
});

test('on a read-only profile it shows what was found, and neither scans nor fixes', async () => {
  scans = [{ ...scan, totalFindings: 1 }];
  // A public ACL is a finding that can be fixed, so the button exists and can be checked for being
  // disabled.
  const openFile = { ...finding, category: 'public_object_acl', detector: 'Public object ACL grant' };
  answerApi({
    ...readOnlyProfile,
    piiListFindings: async () => ({ success, rows: [openFile], totalMatched: 1 }),
  });
  await open();
  await expect.element(button('Scan again')).toBeDisabled();
  await expect.element(button('Fix: Public object ACL grant, deploy/.env')).toBeDisabled();
  // Dismissing stays possible on a read-only profile, unlike scanning and fixing.
  await expect.element(button('Dismiss: Public object ACL grant, deploy/.env')).toBeEnabled();
});
