import { mkdirSync, mkdtempSync, renameSync, rmdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { storesIn } from '../testing/testStores.ts';
import { createWorkbench } from './index.ts';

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
