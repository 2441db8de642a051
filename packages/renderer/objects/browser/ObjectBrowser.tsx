/*
 * Puts one folder of a bucket on screen and ties the pieces around it together. The bucket and
 * path go into `useBrowser`, whose result is handed to the head, the list, the list's end and the
 * Inspector, so they work on the same state. The scrolling element is shared as well: `ObjectList`
 * attaches `box`, and `useListFocus` works with it. Whether the Inspector is open, and for which
 * object, comes from the window-wide `inspectorStore` and not from props.
 */
import { useRef } from 'react';
import { useStore } from 'zustand';
import { inspectorStore } from '../../window/index.ts';
import { BrowserListPane, InspectorSeparator, S3BrowserSplitFrame } from '../frame/BrowserSplit.tsx';
import { InspectorPane } from '../inspector/InspectorPane.tsx';
import { useInspectorSplit } from '../inspector/useInspectorSplit.ts';
import { BrowserHead } from './BrowserHead.tsx';
import { DropOverlay } from './DropOverlay.tsx';
import { ListingEnd } from './ListingEnd.tsx';
import { ObjectList } from './ObjectList.tsx';
import { type Browser, useBrowser } from './useBrowser.ts';
import { itemOfKey } from './useBrowserTools.ts';
import { useDropArea } from './useDropArea.ts';
import { useInspectorShortcut } from './useInspectorShortcut.ts';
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
  // `place` holds what is left of the props: the bucket, the path and its change handler. The two
  // tool props are kept out of it and go to `useToolRequest`.
  const browser = useBrowser(place);
  const searchRequest = useToolRequest(browser, requestedTool, onToolOpened);
  const isInspectorOpen = useStore(inspectorStore, ({ open }) => open);
  const [listRatio, setListRatio] = useInspectorSplit();
  const box = useRef<HTMLDivElement>(null);
  const focus = useListFocus(browser.place, browser.shown.length, box);
  // `drop.area` is spread on the whole frame, so files may be dropped over the Inspector as well
  // as over the list.
  const drop = useDropArea(browser.uploads.uploadDropped);
  useInspectorShortcut();
  return (
    <>
      <S3BrowserSplitFrame inspectorOpen={isInspectorOpen} {...focus.watch} {...drop.area}>
        <BrowserListPane inspectorOpen={isInspectorOpen} listRatio={listRatio}>
          <BrowserHead browser={browser} searchRequest={searchRequest} />
          <ObjectList browser={browser} box={box} focus={focus} />
          <ListingEnd browser={browser} />
        </BrowserListPane>
        {isInspectorOpen && (
          <InspectorSeparator listRatio={listRatio} onListRatio={setListRatio}>
            <Inspector browser={browser} />
          </InspectorSeparator>
        )}
        {drop.isOver && <DropOverlay currentPath={browser.currentPath} />}
      </S3BrowserSplitFrame>
      {browser.dialog}
    </>
  );
}

/**
 * Mounted only while the Inspector is open. The object comes from the loaded items, not the shown
 * ones, so a filter that hides its row does not empty the pane.
 */
function Inspector({ browser }: { browser: Browser }) {
  const { bucketName, loaded, selection, openTool } = browser;
  const inspectedKey = useStore(inspectorStore, ({ selectedObjectKey }) => selectedObjectKey);
  return (
    <InspectorPane
      bucketName={bucketName}
      item={inspectedKey === undefined ? undefined : itemOfKey(inspectedKey, loaded)}
      selectedItems={selection.selectedItems}
      onClose={() => void inspectorStore.getState().setOpen(false)}
      openTool={openTool}
      onClearSelection={selection.clear}
    />
  );
}
