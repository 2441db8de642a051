import type { ObjectVersion, VersionPage } from '@corvane/bridge/bucket-settings/versions.ts';
import { formatDateTime } from '../../formatDateTime.ts';
import { ConfirmDialog } from '../../ui/index.ts';
import { folderOf, ToolItems } from '../../window/index.ts';
import { isOnlyVersion, versionBefore } from './objectHistory.ts';

interface Props {
  isOpen: boolean;
  onOpenChange: (isOpen: boolean) => void;
  bucketName: string;
  version: ObjectVersion;
  /** Where it is listed with its neighbours. */
  page: VersionPage;
  isPending: boolean;
  onConfirm: () => void;
}

/** Asks before a version is deleted for good, and says what becomes of its object. */
export function DeleteVersionDialog({ bucketName, version, page, isOpen, ...dialog }: Props) {
  const { key = '', lastModified } = version;
  return (
    <ConfirmDialog
      open={isOpen}
      title="Permanently delete this version?"
      description={`The version${dateOf(lastModified)} cannot be recovered. ${describeObject(page, version)}`}
      confirmLabel="Delete version"
      pendingLabel="Deleting..."
      {...dialog}
    >
      <ToolItems
        label="To be deleted"
        bucketName={bucketName}
        items={[{ key, displayName: key.slice(folderOf(key).length), isFolder: false }]}
      />
    </ConfirmDialog>
  );
}

function describeObject(page: VersionPage, version: ObjectVersion): string {
  if (isOnlyVersion(page, version)) return 'There is no other one, so the object is lost with it.';
  if (!version.isLatest) return 'The other versions of the object are not affected.';
  const before = versionBefore(page, version);
  return before
    ? `The object becomes its earlier version${dateOf(before.lastModified)} again.`
    : 'The object becomes what it was before.';
}

const dateOf = (moment: string | undefined) => (moment ? ` of ${formatDateTime(moment)}` : '');
