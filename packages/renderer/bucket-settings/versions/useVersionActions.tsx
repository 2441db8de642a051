import type {
  DeleteMarker,
  ObjectVersion,
  VersionAddress,
  VersionPage,
} from '@corvane/bridge/bucket-settings/versions.ts';
import { type ReactNode, useCallback, useState } from 'react';
import { shortenName } from '../../ui/index.ts';
import { useSteady } from '../../useSteady.ts';
import { useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { type Refusal, useSettingChange } from '../setting/useSettingChange.ts';
import { DeleteVersionDialog } from './DeleteVersionDialog.tsx';
import { hidesObject } from './objectHistory.ts';
import { useDeleteObjectVersion, useRestoreObjectVersion } from './versionChanges.ts';
import type { VersionRow } from './versionRows.ts';

interface Notice {
  title: string;
  message: string;
}

/** What the user hears once something was done. */
export interface VersionNotices {
  restored: (version: ObjectVersion) => Notice;
  deleted: (version: ObjectVersion) => Notice;
  /** Some markers hide nothing: the object comes back only if this was the latest entry, with a version before it. */
  markerRemoved: (marker: DeleteMarker, isObjectBack: boolean) => Notice;
  /** The same when it could not be done. */
  restoreRefused?: Refusal;
  deletionRefused?: Refusal;
}

/** The functions keep their identity. */
export interface VersionActions {
  /** Nothing can be done just now, or on a read-only profile. */
  isBlocked: boolean;
  restore: (version: ObjectVersion) => void;
  removeMarker: (marker: DeleteMarker) => void;
  /** Whether an object is back once this delete marker goes. */
  bringsBack: (marker: DeleteMarker) => boolean;
  /** Asks before a version is deleted, or a delete marker removed. */
  askToDelete: (row: ObjectVersion & Pick<Partial<VersionRow>, 'isDeleteMarker'>) => void;
  /** To be shown beside the list. */
  question: ReactNode;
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

/** What can be done with the versions and delete markers of a page, one thing at a time. */
export function useVersionActions(
  bucketName: string,
  page: VersionPage,
  notices = namedNotices,
): VersionActions {
  const isReadOnly = useReadOnlyProfileGuard();
  const restoreVersion = useRestoreObjectVersion();
  const deleteVersion = useDeleteObjectVersion();
  /** What may be deleted, as it was listed then. It stays while the question fades. */
  const [asked, setAsked] = useState<{ version: VersionRow; page: VersionPage; isOpen: boolean }>();
  const addressOf = ({ key = '', versionId = '' }: DeleteMarker): VersionAddress => ({
    bucketName,
    key,
    versionId,
  });

  const restore = useSettingChange(async (version: ObjectVersion) => {
    const { warning } = await restoreVersion(addressOf(version));
    const notice = notices.restored(version);
    if (!warning) return notice;
    return { ...notice, variant: 'warning', message: `${notice.message} ${warning}`, duration: 10_000 };
  }, notices.restoreRefused);
  const remove = useSettingChange(async (version: ObjectVersion) => {
    await deleteVersion({ ...addressOf(version), eTag: version.eTag, isLatest: version.isLatest });
    return notices.deleted(version);
  }, notices.deletionRefused);
  const removeMarker = useSettingChange(async (marker: DeleteMarker) => {
    await deleteVersion({ ...addressOf(marker), eTag: null, isLatest: marker.isLatest });
    return notices.markerRemoved(marker, hidesObject(page, marker));
  }, notices.deletionRefused);
  const isPending = remove.isPending || removeMarker.isPending;
  const bringsBack = useCallback((marker: DeleteMarker) => hidesObject(page, marker), [page]);
  const actions = useSteady<Pick<VersionActions, 'restore' | 'removeMarker' | 'askToDelete'>>({
    restore: restore.run,
    removeMarker: removeMarker.run,
    askToDelete: ({ key = '', versionId = '', isDeleteMarker = false, ...version }) =>
      setAsked({ version: { ...version, key, versionId, isDeleteMarker }, page, isOpen: true }),
  });

  return {
    isBlocked: isReadOnly || restore.isPending || isPending,
    ...actions,
    bringsBack,
    question: asked && (
      <DeleteVersionDialog
        {...asked}
        bucketName={bucketName}
        isPending={isPending}
        onOpenChange={(isOpen) => setAsked({ ...asked, isOpen })}
        onConfirm={async () => {
          await (asked.version.isDeleteMarker ? removeMarker : remove).run(asked.version);
          setAsked({ ...asked, isOpen: false });
        }}
      />
    ),
  };
}

const nameOf = ({ key = '' }: DeleteMarker) => shortenName(key);
const shortIdOf = ({ versionId = '' }: DeleteMarker) =>
  versionId.length > 8 ? `${versionId.slice(0, 8)}...` : versionId;
