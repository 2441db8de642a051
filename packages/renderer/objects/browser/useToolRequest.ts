import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useStore } from 'zustand';
import { freshToken, inspectorStore } from '../../app/index.ts';
import { useToast } from '../../ui/index.ts';
import { runBrowserTool } from './browserTools.ts';
import type { Browser } from './useBrowser.ts';

/** A tool to open; a new nonce for each time. */
export interface BrowserToolRequest {
  tool: string;
  tab?: string | undefined;
  nonce: number;
}

/** Runs each requested tool once. Answers the request to open the search, which is one of them. */
export function useToolRequest(
  browser: Browser,
  request: BrowserToolRequest | undefined,
  onDone: () => void,
): number | undefined {
  const { push } = useToast();
  const [searchRequest, setSearchRequest] = useState<number>();
  const inspectedKey = useStore(inspectorStore, (state) => state.selectedObjectKey);
  const last = useRef<number>(undefined);

  const run = useEffectEvent((tool: string) => {
    const { selection, listing, loaded, loadAll } = browser;
    runBrowserTool(tool, {
      push,
      actions: browser.actions,
      inspectedKey,
      inspectedItem: browser.shown.find(({ key }) => key === inspectedKey),
      openInspector: () => void inspectorStore.getState().setOpen(true),
      selectedItems: selection.selectedItems,
      selectAll: selection.selectAll,
      clearSelection: selection.clear,
      openSearch: () => setSearchRequest(freshToken()),
      refresh: () => void listing.refresh(),
      navigateUp: () => browser.navigateUp?.(),
      listMode: listing.isContinuous ? 'continuous' : 'paged',
      setListMode: browser.setListMode,
      setViewMode: browser.setViewMode,
      loadedCount: loaded.length,
      isComplete: !listing.isLoading && !listing.hasMore,
      askToLoadAll: loadAll.request,
    });
  });
  useEffect(() => {
    if (!request || request.nonce === last.current) return;
    last.current = request.nonce;
    run(request.tool);
    onDone();
  }, [request, onDone]);
  return searchRequest;
}
