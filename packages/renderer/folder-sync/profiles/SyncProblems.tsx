/*
 * Shows a profile's problem texts in one notice, coloured by its last status, or nothing when
 * there are none.
 */
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { visibleText } from '@corvane/bridge/visibleText.ts';
import { InlineNotice } from '../../ui/index.ts';

/**
 * Problems beside a successful run are only a warning. A profile without a status is treated as
 * idle.
 */
const problemLooks = { error: 'danger', success: 'warning', idle: 'neutral', syncing: 'neutral' } as const;

/** What went wrong with a profile, in the colour that it deserves. */
export function SyncProblems({ profile, texts }: { profile: FolderSyncProfile; texts: readonly string[] }) {
  if (texts.length === 0) return null;
  return (
    <InlineNotice variant={problemLooks[profile.lastSyncStatus ?? 'idle']}>
      {texts.map((text) => (
        <p key={text}>{visibleText(text)}</p>
      ))}
    </InlineNotice>
  );
}
