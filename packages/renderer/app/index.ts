export { openTabsStore } from './account-tabs/openTabsStore.ts';
export {
  browsePreferencesStore,
  bucketViewMode,
  type ListMode,
  type ViewMode,
} from './browsePreferencesStore.ts';
export { folderOf } from './folderOf.ts';
export { freshToken, useOpenRequest } from './freshToken.ts';
export { bucketPolicyDraftStore } from './inspector/bucketPolicyDraftStore.ts';
export { confirmDiscardInspectorChanges } from './inspector/confirmDiscardInspectorChanges.ts';
export { useRegisterDirtyEditor } from './inspector/dirtyEditorRegistry.ts';
export { INSPECTOR_SPLIT_MAX, INSPECTOR_SPLIT_MIN, inspectorStore } from './inspector/inspectorStore.ts';
export { interfaceModeStore, useAreaVisible } from './interface-mode/interfaceModeStore.ts';
export { isWorkspaceVisible } from './interface-mode/visibility.ts';
export { localeStore } from './language/localeStore.ts';
export { useTranslation } from './language/useTranslation.ts';
export { openExternalLink } from './openExternalLink.ts';
export { useTypedSearch } from './search/useTypedSearch.ts';
export { shortcutLabel } from './shortcutLabel.ts';
export { awaitedBucketTools } from './unbuilt/awaitedBucketTools.ts';
export { tellNotHereYet } from './unbuilt/notHereYet.ts';
export { sendWindowEvent, subscribeWindowEvent, type WindowEvents } from './windowEvents.ts';
export type { WorkspaceMode } from './workspaces.ts';
