import type { EditSession } from './editSession.ts';

/** A session for tests, with what the test is about. */
export const sampleEditSession = (changes: Partial<EditSession> = {}): EditSession => ({
  id: 'one',
  bucket: 'photos',
  key: 'trip/notes.md',
  region: 'eu-west-1',
  profile: 'work',
  identity: 'ana',
  fileName: 'notes.md',
  localPath: '/home/ana/.local/share/corvane/edit-in-place/one/notes.md',
  etag: '5d41402abc4b2a76b9719d911017c592',
  size: 4096,
  status: 'watching',
  pendingChange: false,
  uploadCount: 0,
  createdAt: '2026-03-01T09:00:00.000Z',
  updatedAt: '2026-03-01T10:00:00.000Z',
  ...changes,
});
