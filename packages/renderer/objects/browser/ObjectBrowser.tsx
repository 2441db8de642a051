import { useRef } from 'react';
import { useStore } from 'zustand';
import { folderOf, inspectorStore } from '../../window/index.ts';
import { BrowserListPane, InspectorSeparator, S3BrowserSplitFrame } from '../frame/BrowserSplit.tsx';
import { InspectorPane } from '../inspector/InspectorPane.tsx';
import type { ObjectListItem } from '../listing/listItem.ts';
import { BrowserHead } from './BrowserHead.tsx';
import { DropOverlay } from './DropOverlay.tsx';
import { ListingEnd } from './ListingEnd.tsx';
import { ObjectList } from './ObjectList.tsx';
import { type Browser, useBrowser } from './useBrowser.ts';
import { useDropArea } from './useDropArea.ts';
import { useInspectorShortcut } from './useInspectorShortcut.ts';
import { useInspectorSplit } from './useInspectorSplit.ts';
import { useListFocus } from './useListFocus.ts';
import { type BrowserToolRequest, useToolRequest } from './useToolRequest.ts';

export interface ObjectBrowserProps {
  bucketName: string;
  /** The folder's prefix; empty for the bucket's root. */
  currentPath: string;
  onCurrentPathChange: (path: string) => void;
  requestedTool: BrowserToolRequest | undefined;
  onToolOpened: () => void;
}

/** Shows a folder of a bucket, with the Inspector beside it. */
export function ObjectBrowser({ requestedTool, onToolOpened, ...place }: ObjectBrowserProps) {
  const browser = useBrowser(place);
  const searchRequest = useToolRequest(browser, requestedTool, onToolOpened);
  const isInspectorOpen = useStore(inspectorStore, ({ open }) => open);
  const box = useRef<HTMLDivElement>(null);
  const focus = useListFocus(browser.place, browser.shown.length, box);
  const { frame, separator } = useInspectorSplit();
  const drop = useDropArea(browser.uploads.uploadDropped);
  useInspectorShortcut();
  return (
    <>
      <S3BrowserSplitFrame ref={frame} inspectorOpen={isInspectorOpen} {...focus.watch} {...drop.area}>
        <BrowserListPane inspectorOpen={isInspectorOpen} listRatio={separator.listRatio}>
          <BrowserHead browser={browser} searchRequest={searchRequest} />
          <ObjectList browser={browser} box={box} focus={focus} />
          <ListingEnd browser={browser} />
        </BrowserListPane>
        {isInspectorOpen && (
          <InspectorSeparator {...separator}>
            <Inspector browser={browser} />
          </InspectorSeparator>
        )}
        {drop.isOver && <DropOverlay currentPath={browser.currentPath} />}
      </S3BrowserSplitFrame>
      {browser.actions.dialogs}
    </>
  );
}

function Inspector({ browser }: { browser: Browser }) {
  const { bucketName, shown, selection, actions } = browser;
  const inspectedKey = useStore(inspectorStore, ({ selectedObjectKey }) => selectedObjectKey);
  return (
    <InspectorPane
      bucketName={bucketName}
      item={inspectedKey === undefined ? undefined : itemOfKey(inspectedKey, shown)}
      selectedItems={selection.selectedItems}
      onClose={() => void inspectorStore.getState().setOpen(false)}
      onPreview={actions.openPreview}
      onDownload={actions.download}
      onShare={actions.share}
      onRename={actions.rename}
      onDelete={actions.requestDelete}
      onBulkDelete={actions.requestDeleteOfSelection}
      onClearSelection={selection.clear}
    />
  );
}

/** The object of that key as the list shows it, or as much as the key tells. */
function itemOfKey(key: string, shown: readonly ObjectListItem[]): ObjectListItem {
  return (
    shown.find((item) => item.key === key) ?? {
      key,
      displayName: key.slice(folderOf(key).length),
      isFolder: false,
      size: undefined,
      lastModified: undefined,
      storageClass: undefined,
    }
  );
}
