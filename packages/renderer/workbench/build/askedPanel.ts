import { createContext, useContext, useEffect, useRef } from 'react';
import type { WorkspaceProps } from '../../window/index.ts';

/** What Build was asked to show. */
export const AskedPanelContext = createContext<WorkspaceProps['request']>(undefined);

/** The last request that was answered. */
let answered = 0;

/** Brings the element of the panel into sight, and gives it the keyboard, each time that the panel is asked for. */
export function useAskedPanel(panel: string) {
  const asked = useContext(AskedPanelContext);
  const element = useRef<HTMLElement>(null);
  useEffect(() => {
    if (asked?.panel !== panel || asked.nonce <= answered) return;
    answered = asked.nonce;
    element.current?.scrollIntoView();
    element.current?.focus({ preventScroll: true });
  }, [asked, panel]);
  return element;
}
