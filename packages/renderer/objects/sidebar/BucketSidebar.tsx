/*
 * Puts together the window's left column and decides which parts of it show, by workspace and by
 * whether it is open. It owns the width and the drag flag, while the selection and the workspace
 * come in as props and change through callbacks. One refresh function, picked by whether all
 * accounts are listed, serves both the heading's button and the `refresh-buckets` action. Table
 * buckets have conditions of their own: the area, the provider and the sign-in.
 */
import { useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import { credentialsStore, useEffectiveRegion, useProviderCapabilities } from '../../connections/index.ts';
import { mergeClassNames } from '../../ui/index.ts';
import { sendWindowEvent, useAreaVisible, useTranslation, type WorkspaceMode } from '../../window/index.ts';
import { useAllAccountsView } from '../all-accounts/useAllAccountsView.ts';
import { useBucketRefresh } from '../bucket-list/useBucketRefresh.ts';
import { FolderSyncButton } from './FolderSyncButton.tsx';
import { ResizeHandle } from './ResizeHandle.tsx';
import { SidebarContent } from './SidebarContent.tsx';
import { SidebarHeading } from './SidebarHeading.tsx';
import { clampSidebarWidth, readSidebarWidth, storeSidebarWidth } from './sidebarWidth.ts';
import { TableBucketsSection } from './TableBucketsSection.tsx';
import { useSidebarActions } from './useSidebarActions.ts';
import { WorkspaceSwitcher } from './WorkspaceSwitcher.tsx';

export interface BucketSidebarProps {
  /** False leaves only a strip of icons. */
  isOpen: boolean;
  viewMode: WorkspaceMode;
  selectedBucket: string | undefined;
  onSelectBucket: (bucket: string) => void;
  /**
   * May return a promise: opening a table bucket awaits the result before it sends its event.
   */
  onViewModeChange: (mode: WorkspaceMode) => unknown;
  /** What of folder sync waits for the user, in a few words. */
  waitingSyncs?: string | undefined;
}

/** The column at the window's left edge: the workspaces, and the buckets of the connection or of all accounts. */
export function BucketSidebar(props: BucketSidebarProps) {
  const { isOpen, viewMode, selectedBucket, onSelectBucket, onViewModeChange, waitingSyncs } = props;
  const { t } = useTranslation();
  // Passed as a function, not called, so the stored width is read for the first render and not
  // again on later ones.
  const [width, setWidth] = useState(readSidebarWidth);
  // Turns the width transition off during a drag; with it, the edge would trail behind the
  // pointer.
  const [isDragged, setIsDragged] = useState(false);
  const { refresh, isAsked } = useBucketRefresh();
  const allAccounts = useAllAccountsView({ ...props, refresh });
  const refreshShown = allAccounts.isOn ? allAccounts.refetch : refresh;
  const syncsFolders = useAreaVisible('files');
  const dialog = useSidebarActions({
    'refresh-buckets': refreshShown,
    'toggle-all-accounts': allAccounts.toggle,
  });

  // Callers may ask for any width. It is clamped before it is set and stored, so the shown and the
  // stored width agree: a pointer at 1000 gives 420 in both.
  const resize = (wanted: number) => {
    const next = clampSidebarWidth(wanted);
    setWidth(next);
    storeSidebarWidth(next);
  };
  // Publishes the width on the root element, where styles outside the sidebar can use it. A layout
  // effect runs before the browser paints, so they change together with the sidebar. Once
  // collapsed, the inline value is removed and the stylesheet's own applies again.
  useLayoutEffect(() => {
    const { style } = document.documentElement;
    if (isOpen) style.setProperty('--spacing-sidebar', `${width}px`);
    else style.removeProperty('--spacing-sidebar');
  }, [isOpen, width]);
  // The workspaces for which `SidebarContent` lists buckets; the others get a note there, and need
  // no heading with list buttons.
  const hasBuckets = viewMode === 'browse' || viewMode === 'operate' || viewMode === 'build';

  return (
    <nav
      aria-label={t('sidebar.navigation')}
      data-slot="bucket-sidebar"
      className={mergeClassNames(
        'relative flex h-full w-14 shrink-0 flex-col',
        isOpen && 'pb-toasts',
        !isDragged && 'transition-[width] duration-medium',
      )}
      style={isOpen ? { width } : undefined}
    >
      {isOpen && <ResizeHandle width={width} onResize={resize} onDragChange={setIsDragged} />}
      <div className={isOpen ? 'px-2 pb-2' : 'mx-2 mb-2 border-line border-b pb-2'}>
        <WorkspaceSwitcher isOpen={isOpen} viewMode={viewMode} onViewModeChange={onViewModeChange} />
      </div>
      {isOpen && hasBuckets && (
        <SidebarHeading allAccounts={allAccounts} onRefresh={refreshShown} isAsked={isAsked} />
      )}
      <div className="min-h-0 flex-1">
        <SidebarContent
          isSidebarOpen={isOpen}
          viewMode={viewMode}
          selectedBucket={selectedBucket}
          allAccounts={allAccounts}
          onSelectBucket={onSelectBucket}
        />
      </div>
      {viewMode === 'browse' && <TableBuckets isOpen={isOpen} onViewModeChange={onViewModeChange} />}
      {syncsFolders && (
        <div className="mx-2 border-line border-t py-2">
          <FolderSyncButton isSidebarOpen={isOpen} waiting={waitingSyncs} />
        </div>
      )}
      {dialog}
    </nav>
  );
}

/** The table buckets where there can be any: Build shows the one that is opened. */
function TableBuckets({ isOpen, onViewModeChange }: Pick<BucketSidebarProps, 'isOpen' | 'onViewModeChange'>) {
  const isShown = useAreaVisible('data');
  const { isCompatible } = useProviderCapabilities();
  const region = useEffectiveRegion() || 'us-east-1';
  // One credential, or a bucket list that is not empty, counts as signed in. The selector returns
  // a plain boolean, so a changed token alone causes no new render through it.
  const isSignedIn = useStore(
    credentialsStore,
    ({ accessKeyId, secretAccessKey, sessionToken, buckets }) =>
      !!(accessKeyId || secretAccessKey || sessionToken) || buckets.length > 0,
  );
  // Stands below the hooks, which React needs to run in the same order on each render.
  if (!isShown || isCompatible) return null;
  return (
    <TableBucketsSection
      isOpen={isOpen}
      region={region}
      enabled={isSignedIn}
      onOpen={async (tableBucketArn) => {
        // The event has no effect unless its listener is mounted, so the switch of workspace comes
        // first and the event waits for the next frame.
        await onViewModeChange('build');
        // By then Build is there to hear it.
        requestAnimationFrame(() =>
          sendWindowEvent('mirelo:open-powerhouse', { section: 'lakehouse', tableBucketArn }),
        );
      }}
    />
  );
}
