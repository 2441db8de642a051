import { createContext, useContext, useMemo } from 'react';
import { useStore } from 'zustand';
import { isCatalogEntryAvailable } from '../catalog/availability.ts';
import { findFeature } from '../catalog/findFeature.ts';
import { isCatalogEntryVisible } from '../catalog/visibility.ts';
import { interfaceModeStore } from '../interface-mode/interfaceModeStore.ts';
import type { Tool } from './tool.ts';

/** Every tool of the window. Screens get them from here, as the tools' own dialogs are made of the same screens. */
export const ToolsContext = createContext<readonly Tool[]>([]);

/** The tools for this kind of thing, without those that this computer cannot have or whose area the window hides. */
export function useShownTools(on: Tool['on']): readonly Tool[] {
  const tools = useContext(ToolsContext);
  const mode = useStore(interfaceModeStore);
  return useMemo(() => {
    const isShown = ({ id }: Tool) => {
      const feature = findFeature(id);
      return !feature || (isCatalogEntryAvailable(feature.id) && isCatalogEntryVisible(mode, feature));
    };
    return tools.filter((tool) => tool.on === on && isShown(tool));
  }, [tools, mode, on]);
}

/** The shown tools with a button of their own on each row; the same array until they change. */
export function useRowTools(on: Tool['on']): readonly Tool[] {
  const tools = useShownTools(on);
  return useMemo(() => tools.filter(({ rowButton }) => rowButton), [tools]);
}

/** A tool that stands in a menu. */
export type MenuTool = Tool & Required<Pick<Tool, 'menu'>>;

/** The menu for this kind of thing, from top to bottom. */
export function useToolMenu(on: Tool['on']): MenuTool[] {
  return useShownTools(on)
    .filter((tool): tool is MenuTool => tool.menu !== undefined)
    .sort(({ menu: [section, place] }, { menu: other }) => section - other[0] || place - other[1]);
}
