export { InspectorAnnotations } from './annotations/InspectorAnnotations.tsx';
export { RestoreStatusBanner } from './archive/RestoreStatusBanner.tsx';
export { isReadable, useGlacierRestoreStatus } from './archive/useGlacierRestoreStatus.ts';
export { formatPropertiesBytes } from './cost/formatPropertiesBytes.ts';
export { useBucketCost } from './cost/useBucketCost.ts';
export { type SettingTab, type SettingTabProps, TabbedDialog } from './dialogs/TabbedDialog.tsx';
export { TabFooter } from './dialogs/TabFooter.tsx';
export { useInventoryConfigurations } from './inventory/useInventoryConfigurations.ts';
export { useLifecycleRules } from './lifecycle/useLifecycleRules.ts';
export { LiveMetadata } from './metadata-tables/LiveMetadata.tsx';
export { useMetadataTables } from './metadata-tables/useMetadataTables.ts';
export { newestVersionKeys } from './newestVersionKeys.ts';
export { useEventNotifications } from './notifications/useEventNotifications.ts';
export { useObjectMetadata } from './object-metadata/useObjectMetadata.ts';
export { ReadFailure, RereadFailure } from './ReadFailure.tsx';
export { useReplicationRules } from './replication/useReplicationRules.ts';
export { AddButton } from './setting/AddButton.tsx';
export { CardButton } from './setting/CardButton.tsx';
export { Fact } from './setting/Facts.tsx';
export { ReadProperty, ReadValue, Unknown } from './setting/ReadValue.tsx';
export { replaceSeen } from './setting/replaceSeen.ts';
export { SettingCard } from './setting/SettingCard.tsx';
export { SettingChanges } from './setting/SettingChanges.tsx';
export { SettingForm } from './setting/SettingForm.tsx';
export { SettingList } from './setting/SettingList.tsx';
export { SettingReading } from './setting/SettingReading.tsx';
export { useCheckedForm } from './setting/useCheckedForm.ts';
export { useDraft } from './setting/useDraft.ts';
export { useSettingChange } from './setting/useSettingChange.ts';
export { LazyStorageLensDialog } from './storage-lens/LazyStorageLensDialog.tsx';
export { InlineTagEditor } from './tags/InlineTagEditor.tsx';
export { TagBadges } from './tags/TagBadges.tsx';
export { useBucketTagging } from './tags/useBucketTagging.ts';
export { useObjectTagging } from './tags/useObjectTagging.ts';
export { useBucketContentsCount, VERSION_COUNT_LIMIT } from './versions/useBucketContentsCount.ts';
export { useBucketVersioning } from './versions/useBucketVersioning.ts';
export { useObjectVersions } from './versions/useObjectVersions.ts';
export { usePutBucketVersioning } from './versions/usePutBucketVersioning.ts';
export {
  useVersionActions,
  type VersionActions,
  type VersionNotices,
} from './versions/useVersionActions.tsx';
export { useVersionHistory } from './versions/useVersionHistory.ts';
export { useVersionRestore } from './versions/useVersionRestore.ts';
export { VersioningPill } from './versions/VersioningPill.tsx';
export { useDeleteObjectVersion, useRestoreObjectVersion } from './versions/versionChanges.ts';
export { type VersionRow, versionRowsForKey } from './versions/versionRows.ts';
export { useBucketWebsite } from './website/useBucketWebsite.ts';
