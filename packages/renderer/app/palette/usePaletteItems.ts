/*
 * Gathers what the palette's rows depend on and builds them with `buildPaletteItems`. Three values
 * come from the caller; the rest is read from stores and the documentation hook, each of which
 * draws the caller anew when its part changes. The rows are kept between renderings until one of
 * these inputs changes.
 */
import { useMemo } from 'react';
import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import { credentialsStore, savedAccountsStore } from '../../connections/index.ts';
import { useDocsPages } from '../../docs/index.ts';
import {
  inspectorStore,
  interfaceModeStore,
  isApplePlatform,
  type WorkspaceMode,
} from '../../window/index.ts';
import { buildPaletteItems } from './buildPaletteItems.ts';
import type { PaletteItem } from './paletteItem.ts';

/** The palette's rows, which follow the window's state. */
export function usePaletteItems({
  recentCommands,
  currentWorkspace,
  selectedBucket,
}: {
  recentCommands: readonly string[];
  currentWorkspace: WorkspaceMode;
  selectedBucket: string | undefined;
}): PaletteItem[] {
  const recentObjects = useStore(inspectorStore, (state) => state.recentObjects);
  // The selector makes a new object at each call. `useShallow` compares its three fields and keeps
  // the former object when they are equal; otherwise each reading would look like a change.
  const inspector = useStore(
    inspectorStore,
    useShallow(({ open, selectedObjectKey, permissionsTab }) => ({
      open,
      selectedObjectKey,
      permissionsTab,
    })),
  );
  // Subscribes to the whole store, so any change of its state builds the rows again.
  const interfaceMode = useStore(interfaceModeStore);
  const { accounts, activeAccountId } = useStore(savedAccountsStore);
  const buckets = useStore(credentialsStore, (state) => state.buckets);
  const docsPages = useDocsPages();
  // The platform is not among the dependencies because it stays the same while the window is open.
  return useMemo(
    () =>
      buildPaletteItems({
        recentCommands,
        currentWorkspace,
        selectedBucket,
        inspector,
        interfaceMode,
        recentObjects,
        accounts,
        activeAccountId,
        buckets,
        docsPages,
        isApple: isApplePlatform(),
      }),
    [
      recentCommands,
      currentWorkspace,
      selectedBucket,
      inspector,
      interfaceMode,
      recentObjects,
      accounts,
      activeAccountId,
      buckets,
      docsPages,
    ],
  );
}
