/*
 * Lays out the window and connects its parts. `App` starts the hooks that serve the whole window
 * and places the hosts of dialogs and notices around `Shell`. `Shell` reads the current place from
 * `navigationStore` and hands it to the top bar, the sidebar, the workspace, the uploads and the
 * palette, which call back with the functions from navigation.ts. The workspace, the uploads and
 * folder sync get the bucket only while it belongs to the connection in use.
 */
import { type ComponentProps, Suspense, useEffect, useRef, useState } from 'react';
import { useStore } from 'zustand';
import { CostExplorerHost } from '../../bucket-settings/index.ts';
import {
  AccountSwitchOverlay,
  AuthDoctorHost,
  accountSwitchStore,
  CompatibleConnectionHost,
  credentialsStore,
  LeftWorkHost,
  LeftWorkNotice,
  NetworkSettingsHost,
  regionStore,
  untilSwitched,
} from '../../connections/index.ts';
import { EditInPlaceEventHost, EditSessionsStrip } from '../../edit-in-place/index.ts';
import {
  FolderSyncHost,
  FolderSyncSummary,
  SyncStatusHost,
  useWaitingSyncs,
} from '../../folder-sync/index.ts';
import { MoneyLeaksHost } from '../../money-leaks/index.ts';
import { ExternalProtocolHost, VirtualDriveSetupHost } from '../../mounted-drive/index.ts';
import { NativeDrivesHost } from '../../native-drive/index.ts';
import {
  BucketSidebar,
  useForgetListings,
  useRefreshAfterEdits,
  useRefreshAfterMoves,
} from '../../objects/index.ts';
import { tools } from '../../tools.ts';
import { LinkRequestHost, TransfersPanel, UploadProgressList, useJobEnds } from '../../transfers/index.ts';
import { LazyUiFoundationView, mergeClassNames, QuestionHost, useToast } from '../../ui/index.ts';
import { sendWindowEvent, subscribeWindowEvent, ToolsContext } from '../../window/index.ts';
import { AllowedChangesNotice } from '../../workbench/index.ts';
import { workspaces } from '../../workspaces.ts';
import { AccountTabsBar } from '../account-tabs/AccountTabsBar.tsx';
import { UseCasePicker } from '../interface-mode/UseCasePicker.tsx';
import { useFirstRunPicker } from '../interface-mode/useFirstRunPicker.ts';
import { CommandPalette } from '../palette/CommandPalette.tsx';
import { TopBar } from '../top-bar/TopBar.tsx';
import { AutoUpdateNotification } from '../updates/AutoUpdateNotification.tsx';
import {
  currentProfileKey,
  navigateWorkspace,
  navigationStore,
  openBucketTool,
  openFolderOf,
  selectBucket,
  selectBucketLocation,
  showNewConnection,
} from './navigation.ts';
import { openCloudFront } from './openCloudFront.ts';
import { useAutoSignIn } from './useAutoSignIn.ts';
import { useDeepLinks } from './useDeepLinks.ts';
import { useDriveNotices } from './useDriveNotices.ts';
import { useFollowMovedFolder } from './useFollowMovedFolder.ts';
import { useNavigateToUpload } from './useNavigateToUpload.ts';
import { useNavigationRules } from './useNavigationRules.ts';
import { usePublishNotices } from './usePublishNotices.ts';
import { useReturnToPlace } from './useReturnToPlace.ts';
import { useSessionNotices } from './useSessionNotices.ts';
import { useShowFolder } from './useShowFolder.ts';
import { useUnsavedEdits } from './useUnsavedEdits.ts';

/** With this in the page's address the window shows the kit's reference page and nothing else. */
const showsKit = new URLSearchParams(location.search).has('ui-foundation');

/** The whole window. */
export function App() {
  // Needed here only for the cost explorer's host, which stands outside `Shell`.
  const shownBucket = useStore(navigationStore, ({ bucket }) => bucket);
  // True from the moment a switch has a destination until that is cleared.
  const isSwitching = useStore(accountSwitchStore, ({ destination }) => destination !== undefined);
  // These hooks stand before the check of `showsKit`, so they also run when only the reference
  // page is drawn.
  useNavigationRules();
  useReturnToPlace();
  useForgetListings();
  useRefreshAfterMoves();
  useRefreshAfterEdits();
  useFollowMovedFolder();
  useJobEnds();
  useShowFolder();
  useAutoSignIn();
  useDeepLinks();
  useSessionNotices();
  useDriveNotices();
  useUnsavedEdits();
  usePublishNotices();
  useFirstRunPicker(isSwitching);
  // `showsKit` is read once when the module loads; a later change of the address has no effect
  // without a reload.
  if (showsKit)
    return (
      <Suspense>
        <LazyUiFoundationView />
      </Suspense>
    );
  return (
    <div data-slot="app-shell" className="flex h-dvh flex-col">
      <ToolsContext value={tools}>
        <Shell />
      </ToolsContext>
      <UseCasePicker />
      <CompatibleConnectionHost onConnected={showNewConnection} />
      <AuthDoctorHost />
      <NetworkSettingsHost />
      <LeftWorkHost />
      <TransfersPanel>
        <LeftWorkNotice kinds={['uploads', 'folderMoves']} className="mx-5 mb-3" />
        <FolderSyncSummary />
        <EditSessionsStrip />
      </TransfersPanel>
      <EditInPlaceEventHost />
      <LinkRequestHost />
      <MoneyLeaksHost />
      <VirtualDriveSetupHost />
      <ExternalProtocolHost />
      <CostExplorerHost bucketName={shownBucket ?? ''} />
      <AutoUpdateNotification />
      <QuestionHost />
      <AccountSwitchOverlay />
    </div>
  );
}

/**
 * Stands inside `ToolsContext`, which the workspaces and hosts below can read. It follows the
 * navigation store in small parts, so a change of folder or section draws this part anew and not
 * `App` with its hosts.
 */
function Shell() {
  const { push } = useToast();
  // Kept in this component alone, so the sidebar is open again after a reload. The top bar and the
  // palette share one toggle for it.
  const [sidebarOpen, setSidebarOpen] = useState(true);
  const workspace = useStore(navigationStore, (state) => state.workspace);
  const section = useStore(navigationStore, (state) => state.section);
  const request = useStore(navigationStore, (state) => state.workspaceRequest);
  // The bucket as navigation has it. The top bar, the sidebar and the palette get it unchecked,
  // while the workspace and the uploads get undefined when `isOfConnection` is false.
  const bucket = useStore(navigationStore, (state) => state.bucket);
  const path = useStore(navigationStore, (state) => state.path);
  const profileKey = useStore(navigationStore, (state) => state.profileKey);
  // Right after a switch the bucket is still that of the connection before, which the new one may not even know.
  const isOfConnection = useStore(credentialsStore, currentProfileKey) === profileKey;
  const region = useStore(regionStore, (state) => state.region);
  const navigateToUpload = useNavigateToUpload();
  // Each mode that navigation can hold must have an entry in `workspaces`; without one this throws
  // while drawing. The capital letter is needed for JSX to take the variable as a component.
  const Workspace = workspaces.find(({ mode }) => mode === workspace)!.component;
  const toggleSidebar = () => setSidebarOpen((open) => !open);
  // The subscription's own undo function is what the effect returns, so it ends with the shell.
  // `navigateWorkspace` is imported and does not change, which is why the list of dependencies can
  // be empty.
  useEffect(
    () => subscribeWindowEvent('mirelo:navigate-cloudfront', () => navigateWorkspace('cloudfront')),
    [],
  );

  // The element can take focus from code, through its tabIndex of -1, but is not a stop for the
  // Tab key.
  const main = useRef<HTMLElement>(null);
  // The workspace that the effect below saw last. It starts as the current one, so the first
  // drawing does not take the focus.
  const shown = useRef(workspace);
  useEffect(() => {
    // The button that was pressed is gone with the workspace before.
    if (shown.current !== workspace && document.activeElement === document.body) main.current?.focus();
    // Must come after the comparison, which would otherwise find the two equal each time and never
    // move the focus.
    shown.current = workspace;
  }, [workspace]);

  // Opens a bucket's tool for the workspace and the palette. Folder sync has its own host and is
  // reached by an event, so it is asked for even with no bucket selected. For other tools a false
  // answer from `openBucketTool` becomes the toast.
  const openTool = async (tool: string, tab?: string) => {
    if (tool === 'folder-sync') sendWindowEvent('mirelo:open-folder-sync');
    else if (!(await openBucketTool(tool, tab)))
      push({ title: 'Select a bucket', message: 'Select a bucket in Browse before opening this tool.' });
  };
  const openFromSidebar = async (name: string) => {
    // Read before the bucket is selected, since the focus may have moved by the time that ends.
    // After a click with the mouse the focus is left alone; after the keyboard it goes on to the
    // list.
    const isByKeyboard = document.activeElement?.matches(':focus-visible');
    if ((await selectBucket(name)) && isByKeyboard) await goOnInList();
  };
  // Serves the palette, which can be used from any workspace, so Browse is opened before the
  // bucket. A recent object comes with its folder and goes straight there; a bucket's row gives
  // none and leaves the place to `selectBucket`.
  const openInBrowse = async (name: string, folder?: string) => {
    await navigateWorkspace('browse');
    const isOpen = await (folder === undefined ? selectBucket(name) : selectBucketLocation(name, folder));
    // When the bucket was not opened, the keyboard stays where it is instead of landing in the
    // list of another one.
    if (isOpen) await goOnInList();
  };

  return (
    <>
      <TopBar
        onToggleSidebar={toggleSidebar}
        onNavigate={openFolderOf}
        contextBucket={bucket}
        contextPrefix={path}
        viewMode={workspace}
        onViewModeChange={navigateWorkspace}
      />
      <AccountTabsBar />
      <div
        data-slot="shell-body"
        className={mergeClassNames('flex min-h-0 flex-1', !sidebarOpen && 'pb-toasts')}
      >
        <Sidebar
          isOpen={sidebarOpen}
          viewMode={workspace}
          selectedBucket={bucket}
          onSelectBucket={openFromSidebar}
          onViewModeChange={navigateWorkspace}
        />
        <div className="flex min-w-0 flex-1 flex-col pr-2">
          <AllowedChangesNotice />
          <SyncStatusHost />
          <main
            ref={main}
            tabIndex={-1}
            data-slot="workspace"
            // Pages with tabs keep room for the scroll bar, so that nothing moves sideways from a short one to a long one.
            className="mb-2 min-h-0 flex-1 overflow-auto rounded-lg border border-line bg-surface shadow-sheet outline-none has-[>*>[role=tablist]]:[scrollbar-gutter:stable]"
          >
            <Suspense>
              <Workspace
                selectedBucket={isOfConnection ? bucket : undefined}
                currentPath={path}
                section={section}
                request={request}
                onNavigate={navigateWorkspace}
                onOpenTool={openTool}
              />
            </Suspense>
          </main>
          <UploadProgressList
            selectedBucketName={isOfConnection ? bucket : undefined}
            currentS3Path={path}
            currentRegion={region}
            onNavigateToUpload={navigateToUpload}
          />
        </div>
      </div>
      <CommandPalette
        currentWorkspace={workspace}
        selectedBucket={bucket}
        onSelectBucket={openInBrowse}
        onNavigateWorkspace={navigateWorkspace}
        onOpenBucketSurface={openTool}
        onOpenDocs={(page, heading) => navigateWorkspace('docs', undefined, { page, heading })}
        onOpenLegal={(document) => navigateWorkspace('legal', undefined, { document })}
        onCloudFrontAction={openCloudFront}
        onToggleSidebar={toggleSidebar}
        onOpenFolderSync={() => sendWindowEvent('mirelo:open-folder-sync')}
      />
      <NativeDrivesHost />
      <FolderSyncHost shown={{ bucket: (isOfConnection && bucket) || '', prefix: path }} />
    </>
  );
}

/** Gives the keyboard to the list of the bucket that was opened. */
async function goOnInList(): Promise<void> {
  // Waits for a running account switch, so that the search below looks at the page as it is
  // afterwards.
  await untilSwitched();
  // The list is found by its slot name, which therefore must stay the same in the component that
  // draws it. If no list is shown, nothing happens.
  document.querySelector<HTMLElement>('[data-slot=object-list]')?.focus();
}

/** What folder sync tells draws this alone anew, not the whole window. */
function Sidebar(props: ComponentProps<typeof BucketSidebar>) {
  // `waitingSyncs` comes after the spread and so wins over a prop of that name from the caller.
  return <BucketSidebar {...props} waitingSyncs={useWaitingSyncs()} />;
}
