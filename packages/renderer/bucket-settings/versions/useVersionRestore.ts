import type { DeleteMarker } from '@corvane/bridge/bucket-settings/versions.ts';
import { type Refusal, useSettingChange } from '../setting/useSettingChange.ts';
import { useRestoreObjectVersion } from './versionChanges.ts';

/** What the user hears once something was done. */
export interface Notice {
  title: string;
  message: string;
}

/** Restores the versions of a bucket, one at a time, and tells the user so, with what a copy lacks. */
export function useVersionRestore(
  bucketName: string,
  restored: (version: DeleteMarker) => Notice,
  refused?: Refusal,
) {
  const restoreVersion = useRestoreObjectVersion();
  return useSettingChange(async (version: DeleteMarker) => {
    const { key = '', versionId = '' } = version;
    const { warning } = await restoreVersion({ bucketName, key, versionId });
    const notice = restored(version);
    if (!warning) return notice;
    return { ...notice, variant: 'warning', message: `${notice.message} ${warning}`, duration: 10_000 };
  }, refused);
}
