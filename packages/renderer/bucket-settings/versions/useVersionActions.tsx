import type { DeleteMarker, VersionPage } from '@corvane/bridge/bucket-settings/versions.ts';
import { type ReactNode, useMemo, useState } from 'react';
import { useSteady } from '../../hooks/useSteady.ts';
import { shortenName } from '../../ui/index.ts';
import { useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { type Refusal, useSettingChange } from '../setting/useSettingChange.ts';
import { DeleteVersionDialog, type ListedEntry } from './DeleteVersionDialog.tsx';
import { hidesObject } from './objectHistory.ts';
import { type Notice, useVersionRestore } from './useVersionRestore.ts';
import { useDeleteObjectVersion } from './versionChanges.ts';

/** What the user hears once something was done, or could not be done. */
export interface VersionNotices {
  restored: (version: DeleteMarker) => Notice;
  deleted: (version: DeleteMarker) => Notice;
  /** Some markers hide nothing: the object comes back only if this was the latest entry, with a version before it. */
  markerRemoved: (marker: DeleteMarker, isObjectBack: boolean) => Notice;
  restoreRefused?: Refusal;
  deletionRefused?: Refusal;
}

/** What can be done with versions. The record stays the same until something of it changes. */
export interface VersionActions {
  /** Nothing can be done just now, or on a read-only profile. */
  isBlocked: boolean;
  restore: (version: DeleteMarker) => void;
  /** Deletes a version or removes a delete marker. */
  remove: (entry: ListedEntry) => void;
  /** Deletes a version or removes a delete marker, once the user has agreed. */
  askToRemove: (entry: ListedEntry) => void;
  /** Whether an object is back once this delete marker goes. */
  bringsBack: (marker: DeleteMarker) => boolean;
}

const namedNotices: VersionNotices = {
  restored: (version) => ({
    title: 'Restored',
    message: `Restored ${nameOf(version)} (${shortIdOf(version)}).`,
  }),
  deleted: (version) => ({ title: 'Deleted', message: `Deleted version ${shortIdOf(version)}` }),
  markerRemoved: (marker, isObjectBack) => ({
    title: 'Delete marker removed',
    message: isObjectBack ? `${nameOf(marker)} is back.` : nameOf(marker),
  }),
};

interface Options {
  bucketName: string;
  page: VersionPage;
  /** The page is being read anew: nothing can be done until then. */
  isReading: boolean;
  notices?: VersionNotices;
}

/** What can be done with the entries of a page, one thing at a time, and the question that it may need. */
export function useVersionActions({ bucketName, page, isReading, notices = namedNotices }: Options): {
  actions: VersionActions;
  question: ReactNode;
} {
  const isReadOnly = useReadOnlyProfileGuard();
  const deleteVersion = useDeleteObjectVersion();
  /** What may be deleted, as it was listed then. It stays while the question fades. */
  const [asked, setAsked] = useState<{ entry: ListedEntry; page: VersionPage; isOpen: boolean }>();

  const restore = useVersionRestore(bucketName, notices.restored, notices.restoreRefused);
  const removal = useSettingChange(async (entry: ListedEntry) => {
    const { key = '', versionId = '', isDeleteMarker, eTag, isLatest } = entry;
    await deleteVersion({ bucketName, key, versionId, eTag: isDeleteMarker ? null : eTag, isLatest });
    return isDeleteMarker ? notices.markerRemoved(entry, hidesObject(page, entry)) : notices.deleted(entry);
  }, notices.deletionRefused);
  const steady = useSteady<Pick<VersionActions, 'restore' | 'remove' | 'askToRemove'>>({
    restore: restore.run,
    remove: removal.run,
    askToRemove: (entry) => setAsked({ entry, page, isOpen: true }),
  });
  const isBlocked = isReadOnly || isReading || restore.isPending || removal.isPending;
  const actions = useMemo(
    () => ({ ...steady, isBlocked, bringsBack: (marker: DeleteMarker) => hidesObject(page, marker) }),
    [steady, isBlocked, page],
  );

  return {
    actions,
    question: asked && (
      <DeleteVersionDialog
        {...asked}
        bucketName={bucketName}
        isPending={removal.isPending}
        onOpenChange={(isOpen) => setAsked({ ...asked, isOpen })}
        onConfirm={async () => {
          await removal.run(asked.entry);
          setAsked({ ...asked, isOpen: false });
        }}
      />
    ),
  };
}

const nameOf = ({ key = '' }: DeleteMarker) => shortenName(key);
const shortIdOf = ({ versionId = '' }: DeleteMarker) =>
  versionId.length > 8 ? `${versionId.slice(0, 8)}...` : versionId;
