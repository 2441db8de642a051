import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { connectionKey, useConnectionKey } from '../../connections/index.ts';
import { useSingleFlight } from '../../requests/index.ts';
import { useToast } from '../../ui/index.ts';
import { inspectorStore } from '../../window/index.ts';
import type { ObjectListItem } from '../listing/listItem.ts';
import type { DeletionItem } from './deletionItems.ts';
import { type ObjectDialog, ObjectDialogs } from './ObjectDialogs.tsx';
import { useCopyArn } from './useCopyArn.ts';
import { useDeletion } from './useDeletion.ts';
import { useDownloadedKeys, useDownloadObject } from './useDownloadObject.ts';

/** What the browser shows. */
interface BrowserContent {
  bucketName: string | undefined;
  /** The folder's prefix; empty for the bucket's root. */
  currentPath: string;
  /** After filter and sort. */
  shownItems: readonly ObjectListItem[];
  selectedKeys: ReadonlySet<string>;
  clearSelection: () => void;
}

/** What a user can do with objects. The functions keep their identity. */
export interface ObjectActions {
  openPreview: (key: string) => void;
  download: (key: string) => void;
  copyArn: (key: string) => void;
  /** Opens the dialog that makes a presigned link. */
  share: (key: string) => void;
  rename: (key: string) => void;
  createFolder: () => void;
  requestDelete: (item: DeletionItem) => void;
  requestDeleteOfSelection: () => void;
  /** Being deleted now. */
  pendingKeys: ReadonlySet<string>;
  /** Being downloaded now. */
  downloadedKeys: ReadonlySet<string>;
  isDeleting: boolean;
  /** The dialogs that these open. The browser draws them once, after its frame. */
  dialogs: ReactNode;
}

/** A dialog keeps the place that it was opened for, wherever the browser goes meanwhile. */
interface Opened {
  dialog: ObjectDialog;
  bucketName: string;
  currentPath: string;
  connection: string;
  isOpen: boolean;
  /** Counts the openings: each has a state of its own. */
  opening: number;
}

/** The actions of the object browser, and the dialogs in which they ask and tell. */
export function useObjectActions(content: BrowserContent): ObjectActions {
  const { push } = useToast();
  const copyArn = useCopyArn();
  const { remove, pendingKeys } = useDeletion();
  const download = useDownloadObject();
  const downloadedKeys = useDownloadedKeys(content.bucketName ?? '');
  const { connection } = useConnectionKey();
  const [opened, setOpened] = useState<Opened>();
  const latest = useRef({ ...content, download });
  useLayoutEffect(() => {
    latest.current = { ...content, download };
  });

  const [actions] = useState(() => {
    const open = (dialog: ObjectDialog) => {
      const { bucketName, currentPath } = latest.current;
      if (bucketName === undefined) return;
      const place = { bucketName, currentPath, connection: connectionKey() };
      setOpened((before) => ({ dialog, ...place, isOpen: true, opening: (before?.opening ?? 0) + 1 }));
    };
    return {
      openPreview: (key: string) => open({ kind: 'preview', key, requestedAt: performance.now() }),
      download(key: string) {
        const { bucketName, download } = latest.current;
        if (bucketName !== undefined) void download({ bucketName, key });
      },
      copyArn(key: string) {
        const { bucketName } = latest.current;
        if (bucketName !== undefined) void copyArn(bucketName, key);
      },
      share: (key: string) => open({ kind: 'link', key }),
      rename(key: string) {
        const item = latest.current.shownItems.find((item) => item.key === key);
        open({ kind: 'rename', key, size: item?.size });
      },
      createFolder: () => open({ kind: 'folder' }),
      requestDelete: (item: DeletionItem) => open({ kind: 'delete', items: [item], hiddenCount: 0 }),
      requestDeleteOfSelection() {
        const { shownItems, selectedKeys } = latest.current;
        const items = shownItems.filter(({ key }) => selectedKeys.has(key));
        if (items.length > 0) open({ kind: 'delete', items, hiddenCount: selectedKeys.size - items.length });
        else if (selectedKeys.size > 0)
          push({ title: 'Nothing to delete', message: 'The filter hides everything that is selected.' });
      },
    };
  });

  /** Another dialog may have been opened meanwhile. */
  const close = (opening: number) =>
    setOpened(
      (current) => current && (current.opening === opening ? { ...current, isOpen: false } : current),
    );

  /** Whether the browser shows the folder still that the dialog was opened in. */
  const isThere = ({ bucketName, currentPath }: Opened) =>
    latest.current.bucketName === bucketName && latest.current.currentPath === currentPath;

  const { run: confirmDelete } = useSingleFlight(async (asked: Opened, items: readonly DeletionItem[]) => {
    const areGone = await remove(asked.bucketName, items);
    close(asked.opening);
    if (!areGone || !isThere(asked)) return;
    latest.current.clearSelection();
    for (const { key } of items) inspectInstead(key, undefined);
  });

  return {
    ...actions,
    pendingKeys,
    downloadedKeys,
    isDeleting: pendingKeys.size > 0,
    dialogs: opened && (
      <ObjectDialogs
        key={opened.opening}
        dialog={opened.dialog}
        // What was asked for on one connection is not done on another.
        isOpen={opened.isOpen && opened.connection === connection}
        onOpenChange={(next) => next || close(opened.opening)}
        bucketName={opened.bucketName}
        currentPath={opened.currentPath}
        onDelete={(items) => void confirmDelete(opened, items)}
        onRenamed={(key, newKey) => isThere(opened) && inspectInstead(key, newKey)}
        isDeleting={pendingKeys.size > 0}
      />
    ),
  };
}

/** The Inspector goes with an object that has a new key, and leaves one that is gone. */
function inspectInstead(key: string, newKey: string | undefined): void {
  if (inspectorStore.getState().selectedObjectKey === key)
    inspectorStore.setState({ selectedObjectKey: newKey });
}
