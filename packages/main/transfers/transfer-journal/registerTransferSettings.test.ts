import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { RequestEvent } from '@corvane/shell';
import { RequestRegistry } from '@corvane/shell/requests/registry.ts';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { storesIn } from '../../testing/testStores.ts';
import type { UrlSpoolRecords } from '../url-uploads/spoolRecord.ts';
import { ann, openTestRecords, testRecord } from '../url-uploads/testRecords.ts';
import { registerTransferSettings } from './registerTransferSettings.ts';
import { TransferJournal } from './transferJournal.ts';

let folder: string;
let journal: TransferJournal;
let urlRecords: UrlSpoolRecords;
let ask: (name: string, input?: unknown) => Promise<unknown>;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'corvane-transfer-settings-'));
  journal = new TransferJournal(storesIn(folder));
  const row = { filePath: '/f', s3Key: 'k', uploadId: 'u', bucketName: 'b' };
  urlRecords = openTestRecords(folder);
  const requests = new RequestRegistry();
  registerTransferSettings(requests, {
    transferJournal: journal,
    resumeJournal: { getUploadState: async () => ({ a: row, b: { ...row, canceled: true } }) },
    manager: { getActiveUploadCount: () => 2 },
    urlRecords,
    countUrlFetches: () => 3,
    haltDownload: (id) => id === 'running',
  });
  ask = (name, input) => requests.answer({ channel: `transfer:${name}` } as RequestEvent, input);
});
afterEach(() => rmSync(folder, { recursive: true }));

it('keeps a limit that can be one, and refuses others with the reason', async () => {
  const refusal = (error: string) => ({ success: false, error: `Bandwidth limit ${error}` });
  const whole = refusal('must be a non-negative whole number of bytes per second');
  const cases = [
    [65_536, { success: true, bandwidthLimitBps: 65_536 }],
    [1000, refusal('must be unlimited or at least 64 KiB/s')],
    [1_073_741_825, refusal('cannot exceed 1 GiB/s')],
    [1.5, whole],
    ['fast', whole],
  ] as const;
  expect(await ask('getSettings')).toEqual({ success: true, bandwidthLimitBps: 0 });
  for (const [bandwidthLimitBps, reply] of cases) {
    expect(await ask('setSettings', { bandwidthLimitBps })).toEqual(reply);
  }
  expect(await ask('getSettings')).toEqual(cases[0][1]);
});

it('shows what runs, what has run and what is being restored', async () => {
  const transfer = { direction: 'download', bucket: 'b', key: 'k', status: 'completed' } as const;
  for (let count = 0; count <= 100; count++) journal.recordTransfer({ ...transfer, id: String(count) });
  journal.recordRestoreQueue({ bucket: 'b', key: 'k', tier: 'Bulk', status: 'initiated' });
  expect(await ask('getQueue')).toEqual({
    success: true,
    uploads: { active: 2, resumable: 1, urlActive: 3 },
    transfers: journal.listTransfers().slice(0, 100),
    restores: [expect.objectContaining({ tier: 'Bulk' })],
  });
  expect(await ask('clearFinished')).toEqual({ success: true, removed: 101 });
});

it('clears a refused upload from the web with what has come of it', async () => {
  const record = testRecord('film', { status: 'source-error' });
  urlRecords.save(record);
  journal.recordTransfer({
    ...ann,
    id: 'web',
    direction: 'upload',
    status: 'failed',
    bucket: record.bucketName,
    key: record.s3Key,
    localPath: record.url,
    resumable: true,
  });
  expect(await ask('clearFinished')).toEqual({ success: true, removed: 1 });
  expect(urlRecords.list()).toEqual([]);
});

it('cancels a running download', async () => {
  const noId = 'A transfer id is required';
  expect(await ask('haltDownload', ' running ')).toEqual({ success: true });
  for (const [id, error] of [
    ['  ', noId],
    ['x'.repeat(513), noId],
    [undefined, noId],
    ['x', 'That download is no longer running'],
  ]) {
    expect(await ask('haltDownload', id)).toEqual({ success: false, error });
  }
});
