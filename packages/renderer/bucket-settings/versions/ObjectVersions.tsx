import type {
  DeleteMarker,
  ObjectVersion,
  VersionAddress,
  VersionPage,
} from '@corvane/bridge/bucket-settings/versions.ts';
import { History } from 'lucide-react';
import { useState } from 'react';
import { formatCount } from '../../formatNumbers.ts';
import { Section, Spinner, shortenName } from '../../ui/index.ts';
import { useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { NoSetting } from '../setting/NoSetting.tsx';
import { SettingReading } from '../setting/SettingReading.tsx';
import { useSettingChange } from '../setting/useSettingChange.ts';
import { DeleteVersionDialog } from './DeleteVersionDialog.tsx';
import { hidesObject } from './objectHistory.ts';
import { useObjectVersions } from './useObjectVersions.ts';
import { VersionTable } from './VersionTable.tsx';
import { useDeleteObjectVersion, useRestoreObjectVersion } from './versionChanges.ts';

/** The first versions and delete markers of a bucket. They can be restored and deleted. */
export function ObjectVersions({ bucketName }: { bucketName: string }) {
  const reading = useObjectVersions({ bucketName });
  return (
    <Section title="Object Versions" actions={reading.isRefetching && <Spinner />}>
      <div className="grid gap-2">
        <SettingReading
          reading={reading}
          what="object versions"
          permission="s3:ListBucketVersions"
          loadingText="Loading object versions..."
        >
          {(page) => <VersionList bucketName={bucketName} page={page} isReading={reading.isFetching} />}
        </SettingReading>
      </div>
    </Section>
  );
}

interface Props {
  bucketName: string;
  page: VersionPage;
  isReading: boolean;
}

function VersionList({ bucketName, page, isReading }: Props) {
  const isReadOnly = useReadOnlyProfileGuard();
  const restoreVersion = useRestoreObjectVersion();
  const deleteVersion = useDeleteObjectVersion();
  /** The version that may be deleted, as it was listed then. It stays while the question fades. */
  const [asked, setAsked] = useState<{ version: ObjectVersion; page: VersionPage; isOpen: boolean }>();
  const addressOf = ({ key = '', versionId = '' }: DeleteMarker): VersionAddress => ({
    bucketName,
    key,
    versionId,
  });

  const restore = useSettingChange(async (version: ObjectVersion) => {
    const { warning } = await restoreVersion(addressOf(version));
    const message = `Restored ${nameOf(version)} (${shortIdOf(version)})`;
    if (!warning) return { title: 'Restored', message };
    return { variant: 'warning', title: 'Restored', message: `${message}. ${warning}`, duration: 10_000 };
  });
  const remove = useSettingChange(async (version: ObjectVersion) => {
    await deleteVersion({ ...addressOf(version), eTag: version.eTag, isLatest: version.isLatest });
    return { title: 'Deleted', message: `Deleted version ${shortIdOf(version)}` };
  });
  const removeMarker = useSettingChange(async (marker: DeleteMarker) => {
    await deleteVersion({ ...addressOf(marker), eTag: null, isLatest: marker.isLatest });
    const name = nameOf(marker);
    return { title: 'Delete marker removed', message: hidesObject(page, marker) ? `${name} is back.` : name };
  });

  const count = page.versions.length + page.deleteMarkers.length;
  if (count === 0) return <NoSetting icon={History}>No object versions found.</NoSetting>;
  return (
    <>
      {page.isTruncated && (
        <p className="text-muted">
          These are the first {formatCount(count)} versions and delete markers. The bucket has more.
        </p>
      )}
      <VersionTable
        page={page}
        disabled={isReadOnly || isReading || restore.isPending || remove.isPending || removeMarker.isPending}
        onRestore={restore.run}
        onDelete={(version) => setAsked({ version, page, isOpen: true })}
        onRemoveMarker={removeMarker.run}
      />
      {asked && (
        <DeleteVersionDialog
          {...asked}
          bucketName={bucketName}
          isPending={remove.isPending}
          onOpenChange={(isOpen) => setAsked({ ...asked, isOpen })}
          onConfirm={async () => {
            await remove.run(asked.version);
            setAsked({ ...asked, isOpen: false });
          }}
        />
      )}
    </>
  );
}

const nameOf = ({ key = '' }: DeleteMarker) => shortenName(key);
const shortIdOf = ({ versionId = '' }: DeleteMarker) =>
  versionId.length > 8 ? `${versionId.slice(0, 8)}...` : versionId;
