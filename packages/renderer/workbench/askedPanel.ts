import { createContext, useContext, useEffect, useRef } from 'react';
import type { WorkspaceProps } from '../window/index.ts';

/** What the workspace in front was asked to show. */
export const AskedPanelContext = createContext<WorkspaceProps['request']>(undefined);

/** The last request that was answered. */
let answered = 0;

/** Brings the element of the panel into sight, and gives it the keyboard, each time that the panel is asked for. */
export function useAskedPanel(panel: string) {
  const { panel: asked, nonce = 0 } = useContext(AskedPanelContext) ?? {};
  const element = useRef<HTMLElement>(null);
  useEffect(() => {
    if (asked !== panel || nonce <= answered) return;
    answered = nonce;
    element.current?.focus({ preventScroll: true });
    return element.current ? keepInSight(element.current) : undefined;
  }, [asked, nonce, panel]);
  return element;
}

/** What stands above it may still load and push it away, so it is followed until the user does something. */
function keepInSight(element: HTMLElement): () => void {
  const sizes = new ResizeObserver(() => element.scrollIntoView());
  sizes.observe(element.parentElement!);
  const acts = ['wheel', 'pointerdown', 'keydown'];
  const end = () => {
    sizes.disconnect();
    for (const act of acts) window.removeEventListener(act, end, true);
  };
  for (const act of acts) window.addEventListener(act, end, true);
  return end;
}
