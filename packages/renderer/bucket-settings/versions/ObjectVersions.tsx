/*
 * Reads the first page of a bucket's versions and delete markers and shows it as a table with
 * actions. ObjectVersions owns the read and passes the page on once there is one; VersionList
 * binds that page to the actions and renders the question they may raise beside the table.
 */
import type { VersionPage } from '@corvane/bridge/bucket-settings/versions.ts';
import { History } from 'lucide-react';
import { formatCount } from '../../text/formatNumbers.ts';
import { Section, Spinner } from '../../ui/index.ts';
import { NoSetting } from '../setting/NoSetting.tsx';
import { SettingReading } from '../setting/SettingReading.tsx';
import { useObjectVersions } from './useObjectVersions.ts';
import { useVersionActions } from './useVersionActions.tsx';
import { VersionTable } from './VersionTable.tsx';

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
  /**
   * True during a background refetch too, while the old page is still on screen; useVersionActions
   * then blocks the actions, so nobody acts on a listing that is about to be replaced.
   */
  isReading: boolean;
}

function VersionList({ bucketName, page, isReading }: Props) {
  const { actions, question } = useVersionActions({ bucketName, page, isReading });
  // Delete markers count as entries: a page with no versions and two markers gives 2 and still
  // gets its table.
  const count = page.versions.length + page.deleteMarkers.length;
  if (count === 0) return <NoSetting icon={History}>No object versions found.</NoSetting>;
  return (
    <>
      {page.isTruncated && (
        <p className="text-muted">
          These are the first {formatCount(count)} versions and delete markers. The bucket has more.
        </p>
      )}
      <VersionTable page={page} actions={actions} />
      {question}
    </>
  );
}
