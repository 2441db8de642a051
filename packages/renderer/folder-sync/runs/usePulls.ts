import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import type { PullResult } from '@corvane/bridge/folder-sync/runs.ts';
import { useRef, useState } from 'react';
import { messageOf } from '../../answers/messageOf.ts';
import { ReviewDeclined, useChange } from '../../requests/index.ts';
import { addressOf } from '../addressOf.ts';
import { refusable } from '../refusable.ts';
import { profilesKey } from '../useFolderSync.ts';

/** The last pull of a profile that was asked for in this dialog. */
export interface Pull {
  /** The only paths that are pulled; all of the prefix when there are none. */
  paths: readonly string[];
  isPending: boolean;
  /** When it ended. */
  at?: number;
  result?: PullResult;
  problem?: string;
}

/** Brings changes from the bucket to the folders of profiles when the user asks for it, and keeps what came of it. */
export function usePulls() {
  const [pulls, setPulls] = useState<Readonly<Record<string, Pull>>>({});
  const running = useRef(new Set<string>());
  const cancelled = useRef(new Set<string>());
  const send = useChange({
    request: ({ profile, paths }: { profile: FolderSyncProfile; paths: string[] }) =>
      refusable(api.folderSyncPullFromS3(profile.id, paths.length > 0 ? paths : undefined)),
    reason: 'Pull failed',
    name: 'Pull',
    review: ({ profile }) => ({
      operation: 's3-folder-sync',
      region: profile.region,
      resource: addressOf(profile),
      details: [
        'Lists the configured prefix and downloads new or remotely changed objects.',
        'Local unsaved changes are preserved as conflicts.',
      ],
    }),
    touches: () => [profilesKey],
  });

  /** Answers whether everything that was asked for was looked at. */
  const pull = async (profile: FolderSyncProfile, paths: string[] = []): Promise<boolean> => {
    const { id } = profile;
    if (running.current.has(id)) return false;
    running.current.add(id);
    const note = (news: Partial<Pull>) =>
      setPulls((known) => ({ ...known, [id]: { paths, isPending: false, ...news } }));
    note({ isPending: true });
    try {
      const result = await send({ profile, paths });
      note({ result, at: Date.now() });
      return true;
    } catch (error) {
      const isWanted = error instanceof ReviewDeclined || cancelled.current.has(id);
      note(isWanted ? {} : { problem: messageOf(error, 'Pull failed') });
      return false;
    } finally {
      running.current.delete(id);
      cancelled.current.delete(id);
    }
  };
  /** Ends whatever runs for the profile. */
  const cancel = (id: string) => {
    if (running.current.has(id)) cancelled.current.add(id);
    return api.folderSyncCancelSync(id);
  };
  return { pulls, pull, cancel };
}

export type Pulls = ReturnType<typeof usePulls>;
