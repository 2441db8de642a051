import { useContext, useEffect, useEffectEvent, useRef, useState } from 'react';
import { useToast } from '../../ui/index.ts';
import { freshToken, ToolsContext } from '../../window/index.ts';
import { isBrowserCommand, runBrowserCommand } from './browserCommands.ts';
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
  const last = useRef<number>(undefined);
  const tool = useContext(ToolsContext).find(({ id }) => id === request?.tool);
  /** A folder may be asked for together with a tool that chooses from what is in it. */
  const isTooEarly = tool?.on === 'folder' && tool.selects !== undefined && browser.listing.isLoading;

  const run = useEffectEvent(({ tool, tab }: BrowserToolRequest) => {
    if (!isBrowserCommand(tool)) return browser.openTool(tool, { tab });
    runBrowserCommand(tool, { browser, push, openSearch: () => setSearchRequest(freshToken()) });
  });
  useEffect(() => {
    if (!request || request.nonce === last.current || isTooEarly) return;
    last.current = request.nonce;
    run(request);
    onDone();
  }, [request, onDone, isTooEarly]);
  return searchRequest;
}
