import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmdirSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { auditRequests } from '@corvane/bridge/workbench/audit.ts';
import { RequestRegistry } from '@corvane/shell/requests/registry.ts';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { clientOf } from '../testing/testClient.ts';
import { storesIn } from '../testing/testStores.ts';
import { createWorkbench } from './index.ts';
import { registerAuditLog } from './registerAuditLog.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'corvane-audit-'));
});
afterEach(() => {
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true });
});

const open = () => createWorkbench(storesIn(folder), () => null).audit;
const change = (resource: string) =>
  ({ profile: 'shop', operation: 'createFolder', resource, status: 'success' }) as const;
const resources = (audit = open()) => audit.list().map(({ resource }) => resource);

it('takes over what earlier versions kept, once', () => {
  const openSettings = () => storesIn(folder).settings('zavu-2026-workbench');
  const profileGuards = { shop: { readOnly: true } };
  const auditEntries = ['new', 'old', 'older'].map((name) => ({ id: name, ...change(name) }));
  openSettings().set({ profileGuards, auditEntries });
  const audit = open();
  audit.append(change('newest'));
  expect(resources(audit)).toEqual(['newest', 'new', 'old', 'older']);
  expect(openSettings().all()).toEqual({ profileGuards });
  // So it stands when the program was killed before it could remove the list.
  openSettings().set({ auditEntries });
  expect(resources()).toEqual(resources(audit));
});

it('forgets the oldest of more than 10,000 entries', () => {
  const entries = Array.from({ length: 10_000 }, (_, index) => ({ id: `${index}`, ...change(`${index}`) }));
  storesIn(folder).records('audit-log').save(entries);
  const audit = open();
  audit.append(change('a'));
  audit.append(change('b'));
  const kept = resources();
  expect([kept.length, ...kept.slice(0, 3), kept.at(-1)]).toEqual([10_000, 'b', 'a', '9999', '2']);
});

it('writes later what it cannot write now', () => {
  const complaint = vi.spyOn(console, 'error').mockReturnValue();
  const audit = open();
  audit.append(change('a'));
  const path = join(folder, 'audit-log.ndjson');
  renameSync(path, `${path}.away`);
  mkdirSync(path);
  audit.append(change('b'));
  expect(complaint).toHaveBeenCalledOnce();
  expect(resources(audit)).toEqual(['b', 'a']);

  rmdirSync(path);
  renameSync(`${path}.away`, path);
  audit.append(change('c'));
  expect(resources()).toEqual(['c', 'b', 'a']);
});

it('keeps of a detail the first lines, without secrets', () => {
  const audit = open();
  const link = 'https://b.test/a?X-Amz-Credential=ASIAABCDEFGHIJKLMNOP%2F2027&X-Amz-Expires=9';
  audit.append({ ...change('a'), detail: `\nNo such bucket\n${link}\n${'x\n'.repeat(1e6)}` });
  audit.append({ ...change('b'), detail: 'long '.repeat(1000) });
  const [long = '', short = ''] = audit.list().map(({ detail }) => detail);
  expect(short).toBe('No such bucket\nhttps://b.test/a?X-Amz-Credential=[redacted]&X-Amz-Expires=9\nx\nx\nx');
  expect([long.length <= 1000, long.endsWith('…')]).toEqual([true, true]);
});

it('writes what the window asks for into a table in which no cell is a formula', async () => {
  const audit = open();
  audit.append({ ...change('photos'), operation: 'startFileUploads' });
  audit.append({
    ...change('=HYPERLINK("http://x")'),
    operation: 'deleteObjects',
    status: 'failed',
    detail: 'a "b"',
  });
  const requests = new RequestRegistry();
  const path = join(folder, 'log.csv');
  const dialogs = { showSaveDialog: async () => ({ canceled: false, path }) as never };
  registerAuditLog(requests, { audit, dialogs, getMainWindow: () => null });
  const api = clientOf(requests, auditRequests);

  expect(await api.zavuAuditList({ limit: 1 })).toMatchObject({ total: 2, entries: [{ status: 'failed' }] });
  expect(await api.zavuAuditList({ limit: 9, search: 'photos UPLOAD' })).toMatchObject({ total: 1 });
  expect(await api.zavuAuditList({ limit: 9, status: 'blocked' })).toMatchObject({ total: 0, entries: [] });

  expect(await api.zavuAuditExport({})).toEqual({ success: true, filePath: path, count: 2 });
  const [titles, ...rows] = readFileSync(path, 'utf8').split('\r\n');
  expect(titles).toBe('\uFEFF"Time (UTC)","Account","Change","Where","Outcome","Detail","Request"');
  const timestamp = audit.list()[0]!.timestamp;
  expect(rows[0]).toBe(
    `"${timestamp}","shop","Delete objects","'=HYPERLINK(""http://x"")","Failed","a ""b""","deleteObjects"`,
  );
  expect(rows[1]).toContain('"Start file uploads","photos","Started"');
});

it('begins a new record of locks where the one there is damaged, and keeps that', () => {
  const path = join(folder, 'zavu-2026-workbench.json');
  writeFileSync(path, '{"profileGuards": {"demo"');
  const workbench = createWorkbench(storesIn(folder), () => null);
  expect(() => workbench.profiles.blocks('demo')).toThrow('damaged');
  vi.spyOn(console, 'warn').mockReturnValue();
  workbench.beginAnew();
  expect(workbench.profiles.blocks('demo')).toBe(false);
  workbench.profiles.setReadOnly('demo', true);
  expect(createWorkbench(storesIn(folder), () => null).profiles.blocks('demo')).toBe(true);
  expect(readdirSync(folder).some((name) => name.endsWith('.damaged'))).toBe(true);
});
