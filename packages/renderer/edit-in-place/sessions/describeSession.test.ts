import type { EditSession } from '@corvane/bridge/edit-in-place/editSession.ts';
import { sampleEditSession } from '@corvane/bridge/edit-in-place/sampleEditSession.ts';
import { expect, test } from 'vitest';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { editConflictMessage, editSessionStatusLabel } from './describeSession.ts';

const conflict = { localEtag: 'a', remoteEtag: 'b', detectedAt: '' };
const downloading = { status: 'downloading', size: 1000 } as const;

test.each<[string, Partial<EditSession>]>([
  ['Downloading', { ...downloading, size: 0, downloadedBytes: 0 }],
  ['Downloading', downloading],
  ['Downloading 99%', { ...downloading, downloadedBytes: 999 }],
  ['Downloading 100%', { ...downloading, downloadedBytes: 2000 }],
  ['Paused · save pending', { status: 'paused', pendingChange: true }],
  ['Paused · save pending', { status: 'paused', conflict }],
  ['Paused', { status: 'paused' }],
  ['Save pending', { pendingChange: true, uploadCount: 3 }],
  ['Saved ×3', { uploadCount: 3 }],
  ['Waiting', { pendingChange: true, waiting: 'Waiting for the network…' }],
  ['Watching', {}],
])('"%s" is how a session stands with %j', (label, changes) => {
  expect(editSessionStatusLabel(sampleEditSession(changes))).toBe(label);
});

test('a conflict tells what has become of the object, and when', () => {
  const message = (changes: object) =>
    editConflictMessage(sampleEditSession({ conflict: { ...conflict, ...changes } }));
  const remoteLastModified = '2026-03-01T10:05:00.000Z';
  expect(message({ remoteEtag: null })).toBe('notes.md was deleted on S3 after you opened it.');
  expect(message({})).toBe('notes.md changed on S3 after you opened it. Your local save was not uploaded.');
  expect(message({ remoteLastModified })).toContain(`(modified ${formatDateTime(remoteLastModified)})`);
});
