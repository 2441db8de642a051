import { createStore } from 'zustand';
import { credentialsStore, savedAccountsStore } from '../../connections/index.ts';
import {
  confirmDiscardInspectorChanges,
  folderOf,
  freshToken,
  inspectorStore,
  type NavigateWorkspace,
  openTabsStore,
  seekItem,
  sendWindowEvent,
  type WorkspaceMode,
  type WorkspaceRequest,
} from '../../window/index.ts';
import { locationProfileKey, recallLastLocation, rememberLastLocation } from './locationMemory.ts';

/** Something that a screen should do once. The same again comes with a new nonce. */
type Once<Request> = Request & { nonce: number };

/** A bucket's folder on a connection, or no bucket at all. */
export interface Place {
  bucket: string | undefined;
  /** The folder in the bucket: its prefix, or the empty text for the bucket's root. */
  path: string;
  /** The connection that the bucket was selected on. */
  profileKey: string | undefined;
}

interface Navigation extends Place {
  workspace: WorkspaceMode;
  /** What the workspace was asked to show last. */
  section: string | undefined;
  workspaceRequest: Once<WorkspaceRequest> | undefined;
  /** A tool that the object browser should open. */
  toolRequest: Once<{ tool: string; tab: string | undefined }> | undefined;
}

/** Where the user is in the window. */
export const navigationStore = createStore<Navigation>()(() => ({
  workspace: 'browse',
  section: undefined,
  workspaceRequest: undefined,
  toolRequest: undefined,
  bucket: undefined,
  path: '',
  profileKey: undefined,
}));

/** The connection in use now. */
export function currentProfileKey(): string {
  const { profileName, endpointUrl } = credentialsStore.getState();
  return locationProfileKey(profileName, endpointUrl);
}

/** Moves to a bucket's folder, or away from all buckets, without asking about unsaved edits. */
export function moveTo(bucket: string | undefined, path = ''): void {
  const profileKey = bucket === undefined ? undefined : currentProfileKey();
  const before = navigationStore.getState();
  if (bucket !== before.bucket || path !== before.path || profileKey !== before.profileKey)
    inspectorStore.setState({ selectedObjectKey: undefined });
  navigationStore.setState({ bucket, path: bucket === undefined ? '' : path, profileKey });
  if (bucket !== undefined) rememberLastLocation(currentProfileKey(), bucket, path);
  keepInTab(bucket ?? null, path);
}

/** The tab of the signed-in account will bring the user back here. */
function keepInTab(bucket: string | null, path: string): void {
  // Without buckets the user is nowhere, but may have been somewhere: signed out, or before a list that failed.
  if (credentialsStore.getState().buckets.length === 0) return;
  const { activeAccountId } = savedAccountsStore.getState();
  const { tabs, setTabBrowseContext } = openTabsStore.getState();
  const tab = tabs.find(({ accountId }) => accountId === activeAccountId);
  if (tab) setTabBrowseContext(tab.id, bucket, path);
}

/** Moves as `moveTo` does once no unsaved edits stand in the way; answers whether it did. */
export async function selectBucketLocation(bucket: string | undefined, path = ''): Promise<boolean> {
  if (!(await mayMoveTo(bucket, path))) return false;
  moveTo(bucket, path);
  return true;
}

/** Answers whether no unsaved edits stand in the way to a place, or not any more. */
export async function mayMoveTo(bucket: string | undefined, path: string): Promise<boolean> {
  const connection = currentProfileKey();
  const here = navigationStore.getState();
  const isHere = bucket === here.bucket && path === here.path && connection === here.profileKey;
  if (!isHere && !(await confirmDiscardInspectorChanges())) return false;
  // A switch of accounts that ran beside the question has ended: the place is not one of the new account.
  return currentProfileKey() === connection;
}

/** Opens a bucket where the user left it; the one that is open already goes to its root. */
export function selectBucket(name: string): Promise<boolean> {
  const { bucket, profileKey } = navigationStore.getState();
  const key = currentProfileKey();
  const again = bucket === name && profileKey === key;
  return selectBucketLocation(name, again ? '' : recallLastLocation(key, name));
}

/** Shows the object in its folder, in Browse. */
export async function openFolderOf(bucket: string, key: string): Promise<boolean> {
  // Nothing holds this switch back, so it is done at once.
  void navigateWorkspace('browse');
  const hasMoved = await selectBucketLocation(bucket, folderOf(key));
  if (hasMoved) seekItem({ bucketName: bucket, key, isAskedFor: true });
  return hasMoved;
}

export const navigateWorkspace: NavigateWorkspace = async (mode, section, request) => {
  if (mode !== 'browse' && !(await confirmDiscardInspectorChanges())) return false;
  const asks = Object.values(request ?? {}).find((wish) => wish !== undefined);
  navigationStore.setState({
    workspace: mode,
    section,
    workspaceRequest: asks === undefined ? undefined : { ...request, nonce: freshToken() },
  });
  // By then the workbench is there to scroll to it.
  if (section) requestAnimationFrame(() => sendWindowEvent('mirelo:open-powerhouse', section));
  return true;
};

/** Goes to Browse and has it open a tool of the selected bucket. Answers false when none is selected. */
export async function openBucketTool(tool: string, tab?: string): Promise<boolean> {
  await navigateWorkspace('browse');
  if (navigationStore.getState().bucket === undefined) return false;
  navigationStore.setState({ toolRequest: { tool, tab, nonce: freshToken() } });
  return true;
}

/** The object browser has opened the tool. */
export function forgetToolRequest(): void {
  navigationStore.setState({ toolRequest: undefined });
}

/** Begins anew in Browse, on the server that the user has just signed in to. */
export async function showNewConnection(): Promise<void> {
  // The account before is left, and only a saved one has a tab.
  if (!savedAccountsStore.getState().activeAccountId) openTabsStore.getState().setActiveTab(null);
  await selectBucketLocation(undefined);
  await navigateWorkspace('browse');
}
