export {
  browsePreferencesStore,
  bucketViewMode,
  type ListMode,
  type ViewMode,
} from './browsePreferencesStore.ts';
export { type BuildSection, type BuildTab, type BuildTabProps, buildSections } from './buildTabs.ts';
export { workspaceAreas } from './catalog/areas.ts';
export { isCatalogEntryAvailable } from './catalog/availability.ts';
export {
  type Area,
  type CatalogEntry,
  type CatalogGroup,
  type CatalogRisk,
  type CatalogTarget,
  catalogGroups,
  type UseCaseId,
  useCaseIds,
} from './catalog/catalogEntry.ts';
export { featureCatalog } from './catalog/featureCatalog.ts';
export { openWorkspaceTarget } from './catalog/openWorkspaceTarget.ts';
export { setPendingPaletteQuery, takePendingPaletteQuery } from './catalog/pendingPaletteQuery.ts';
export { clearRecentCommands, readRecentCommands, recordRecentCommand } from './catalog/recentCommands.ts';
export { type Searchable, scoreCatalogEntry } from './catalog/scoreCatalogEntry.ts';
export { hiddenAreaOfEntry, isCatalogEntryVisible } from './catalog/visibility.ts';
export { buildDeepLink, type DeepLink, isLinkRegion, parseDeepLink } from './deepLink.ts';
export { folderOf } from './folderOf.ts';
export { freshToken, useOpenRequest } from './freshToken.ts';
export {
  type AccessEdit,
  type AccessSetting,
  accessEditsStore,
  accessSettings,
  forgetAccessEdits,
} from './inspector/accessEditsStore.ts';
export {
  askToDiscardInspectorChanges,
  confirmDiscardInspectorChanges,
} from './inspector/confirmDiscardInspectorChanges.ts';
export { inspectorStore, type PermissionsTab, type RecentObject } from './inspector/inspectorStore.ts';
export {
  INSPECTOR_SPLIT_MAX,
  INSPECTOR_SPLIT_MIN,
  OBJECT_PERMISSIONS_SPLIT_MAX,
  OBJECT_PERMISSIONS_SPLIT_MIN,
  POLICY_WORKSPACE_RATIO_MAX,
  POLICY_WORKSPACE_RATIO_MIN,
} from './inspector/ratios.ts';
export { useSectionFold } from './inspector/useSectionFold.ts';
export { interfaceModeStore, useAreaVisible } from './interface-mode/interfaceModeStore.ts';
export { defaultUseCases, type UseCaseOption, useCaseOptions } from './interface-mode/useCaseOptions.ts';
export {
  areaLabel,
  type InterfaceMode,
  interfaceModeLabel,
  isAreaVisible,
  isWorkspaceVisible,
} from './interface-mode/visibility.ts';
export { isApplePlatform } from './isApplePlatform.ts';
export { localeStore } from './language/localeStore.ts';
export { type Locale, supportedLocales } from './language/locales.ts';
export { type TextKey, translate } from './language/translate.ts';
export { useTranslation } from './language/useTranslation.ts';
export { openExternalLink } from './openExternalLink.ts';
export { type AccountTab, neighbourOf, openTabsStore } from './openTabsStore.ts';
export { openTransfersPanel } from './openTransfersPanel.ts';
export { shortcutLabel } from './shortcutLabel.ts';
export { showFolder } from './showFolder.ts';
export { seekItem, soughtItemStore } from './soughtItem.ts';
export { HiddenItems } from './tools/HiddenItems.tsx';
export type { ObjectListItem } from './tools/objectListItem.ts';
export { type MenuTool, ToolsContext, useRowTools, useShownTools, useToolMenu } from './tools/shownTools.ts';
export { ToolItems } from './tools/ToolItems.tsx';
export type {
  OpenTool,
  Tool,
  ToolDialogProps,
  ToolOffer,
  ToolSubject,
} from './tools/tool.ts';
export { confirmDiscardHandler, unsavedHandlerStore } from './unsavedHandler.ts';
export { typingPause, useTypedSearch } from './useTypedSearch.ts';
export { whenStoreLoaded } from './whenStoreLoaded.ts';
export {
  type BucketFolder,
  sendWindowEvent,
  subscribeWindowEvent,
  type WindowEvents,
} from './windowEvents.ts';
export type {
  NavigateWorkspace,
  Workspace,
  WorkspaceMode,
  WorkspaceProps,
  WorkspaceRequest,
} from './workspaces.ts';
