import { FolderSync, Plus, RefreshCw } from 'lucide-react';
import { useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import { Button, mergeClassNames } from '../../ui/index.ts';
import {
  sendWindowEvent,
  tellNotHereYet,
  useAreaVisible,
  useTranslation,
  type WorkspaceMode,
} from '../../window/index.ts';
import { bucketListStore } from '../bucket-list/bucketListStore.ts';
import { useBucketRefresh } from '../bucket-list/useBucketRefresh.ts';
import { ResizeHandle } from './ResizeHandle.tsx';
import { SidebarContent } from './SidebarContent.tsx';
import { clampSidebarWidth, readSidebarWidth, storeSidebarWidth } from './sidebarWidth.ts';
import { useSidebarActions } from './useSidebarActions.ts';
import { WithTooltip } from './WithTooltip.tsx';
import { WorkspaceSwitcher } from './WorkspaceSwitcher.tsx';

export interface BucketSidebarProps {
  /** False leaves only a strip of icons. */
  isOpen: boolean;
  viewMode: WorkspaceMode;
  selectedBucket: string | undefined;
  onSelectBucket: (bucket: string) => void;
  onViewModeChange: (mode: WorkspaceMode) => void;
}

/** The column at the window's left edge: the workspaces, and the buckets of the connection. */
export function BucketSidebar({
  isOpen,
  viewMode,
  selectedBucket,
  onSelectBucket,
  onViewModeChange,
}: BucketSidebarProps) {
  const { t } = useTranslation();
  const [width, setWidth] = useState(readSidebarWidth);
  const [isDragged, setIsDragged] = useState(false);
  const { refresh, isAsked } = useBucketRefresh();
  const syncsFolders = useAreaVisible('files');
  const dialog = useSidebarActions(refresh);

  const resize = (wanted: number) => {
    const next = clampSidebarWidth(wanted);
    setWidth(next);
    storeSidebarWidth(next);
  };
  useLayoutEffect(() => {
    const { style } = document.documentElement;
    if (isOpen) style.setProperty('--spacing-sidebar', `${width}px`);
    else style.removeProperty('--spacing-sidebar');
  }, [isOpen, width]);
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
      {isOpen && hasBuckets && <Heading onRefresh={refresh} isAsked={isAsked} />}
      <div className="min-h-0 flex-1">
        <SidebarContent
          isSidebarOpen={isOpen}
          viewMode={viewMode}
          selectedBucket={selectedBucket}
          onSelectBucket={onSelectBucket}
        />
      </div>
      {syncsFolders && (
        <div className="mx-2 border-line border-t py-2">
          <WithTooltip text={t('sidebar.folderSync')} side={isOpen ? 'top' : 'right'}>
            <Button
              variant="ghost"
              size={isOpen ? 'default' : 'icon'}
              aria-label={t('sidebar.folderSync')}
              onClick={() => tellNotHereYet('Folder Sync')}
              className={isOpen ? 'w-full justify-start gap-2 px-2 font-normal' : 'mx-auto flex size-9'}
            >
              <FolderSync aria-hidden className="text-muted" />
              {isOpen && t('sidebar.folderSync')}
            </Button>
          </WithTooltip>
        </div>
      )}
      {dialog}
    </nav>
  );
}

function Heading({ onRefresh, isAsked }: { onRefresh: () => void; isAsked: boolean }) {
  const { t } = useTranslation();
  const isRefreshing = useStore(bucketListStore, (state) => state.isRefreshing);
  return (
    <div className="flex h-8 items-center justify-between pr-2 pb-1 pl-4">
      <h2 className="mr-auto font-semibold">{t('sidebar.buckets')}</h2>
      <WithTooltip text={t(isRefreshing ? 'sidebar.refreshing' : 'sidebar.refreshBuckets')} side="bottom">
        <Button
          variant="ghost"
          size="icon"
          className="size-compact text-muted"
          aria-label={t('sidebar.refreshBuckets')}
          // Not `disabled`, which would take the focus away from it.
          aria-disabled={isRefreshing}
          onClick={() => isRefreshing || onRefresh()}
        >
          <RefreshCw aria-hidden className={isRefreshing || isAsked ? 'animate-spin' : undefined} />
        </Button>
      </WithTooltip>
      <WithTooltip text={t('sidebar.createBucket')} side="bottom">
        <Button
          variant="ghost"
          size="icon"
          className="size-compact text-muted"
          aria-label={t('sidebar.createBucket')}
          data-create-bucket-trigger
          onClick={() => sendWindowEvent('mirelo:sidebar-action', { action: 'create-bucket', bucket: '' })}
        >
          <Plus aria-hidden />
        </Button>
      </WithTooltip>
    </div>
  );
}
