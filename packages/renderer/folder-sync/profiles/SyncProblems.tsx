import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { visibleText } from '@corvane/bridge/visibleText.ts';
import { InlineNotice } from '../../ui/index.ts';

const problemLooks = { error: 'danger', success: 'warning', idle: 'neutral', syncing: 'neutral' } as const;

/** What went wrong with a profile, in the colour that it deserves. */
export function SyncProblems({ profile, texts }: { profile: FolderSyncProfile; texts: readonly string[] }) {
  if (texts.length === 0) return null;
  return (
    <InlineNotice variant={problemLooks[profile.lastSyncStatus ?? 'idle']}>
      {texts.map((text) => (
        <SyncProblem key={text} text={text} />
      ))}
    </InlineNotice>
  );
}

/** What went wrong, and what helps where that does not say so itself. */
export function SyncProblem({ text }: { text: string }) {
  return (
    <>
      <p>{visibleText(text)}</p>
      {/(upload|delete)\(s\) failed/.test(text) && <p>“History” tells which files, and why.</p>}
      {text.startsWith('Sync paused: would delete') && (
        <p>Nothing was deleted. “Sync Now” shows again which files these are.</p>
      )}
      {text.startsWith('Folder not found') && (
        <p>
          Connect its drive or move it back, then sync again; or edit the profile to choose another folder.
        </p>
      )}
    </>
  );
}
