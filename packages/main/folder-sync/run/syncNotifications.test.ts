/*
 * Plays a series of ended pushes against one notifier, whose memory of the last problem carries
 * over from call to call, so the order of the calls matters.
 */
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { expect, test } from 'vitest';
import { SyncNotifications } from './syncNotifications.ts';

test('only news that the user would miss is shown, and a lasting fault once', () => {
  const shown: string[] = [];
  const notifications = new SyncNotifications(
    async ({ title, body }) => void shown.push(`${title}, ${body}`),
  );
  const profile = { id: '1', name: 'Photos', notificationsEnabled: true } as FolderSyncProfile;
  const end = (cause: 'asked' | 'automatic', seconds: number, failure?: string, of = profile) =>
    notifications.notifyProfile(of, {
      kind: 'push',
      cause,
      milliseconds: seconds * 1000,
      needsAttention: failure !== undefined,
      summary: failure ?? 'Done.',
    });

  // Ten minutes are no reason to tell when nobody asked and no files changed; two seconds are
  // below the 30 that make an asked run worth telling.
  end('automatic', 600);
  end('asked', 2);
  end('automatic', 1, 'Disk full.', { ...profile, notificationsEnabled: false, id: '2' });
  expect(shown).toEqual([]);

  end('asked', 600);
  end('automatic', 1, 'Disk full.');
  end('automatic', 1, 'Disk full.');
  end('automatic', 1, 'Denied.');
  // A run without a problem clears the remembered one, so the same “Denied.” counts as new right
  // after it.
  end('automatic', 1);
  end('automatic', 1, 'Denied.');
  expect(shown).toEqual([
    'Folder Sync complete: Photos, Done.',
    'Folder Sync needs attention: Photos, Disk full.',
    'Folder Sync needs attention: Photos, Denied.',
    'Folder Sync needs attention: Photos, Denied.',
  ]);
});
