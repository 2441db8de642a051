/*
 * Declares two folder tools that work on the shared inspector store: one toggles the pane, the
 * other opens it at the policy tab.
 */
import { PanelRight, ShieldCheck } from 'lucide-react';
import { inspectorStore, shortcutLabel, type Tool } from '../../window/index.ts';

/** Opens or closes the pane beside the list. */
export const inspector: Tool = {
  id: 'inspector-toggle',
  on: 'folder',
  label: 'Inspector',
  icon: PanelRight,
  menu: [1, 1],
  useOffer: () => ({ hint: shortcutLabel('⌘\\') }),
  // The store is read when the tool runs, so the tool needs no subscription.
  useAction: () => () => inspectorStore.getState().toggleOpen(),
};

/** Shows the bucket's policy in it. */
export const inspectorPolicy: Tool = {
  id: 'inspector-permissions-policy',
  on: 'folder',
  label: 'Inspector Permissions Editor',
  icon: ShieldCheck,
  menu: [1, 2],
  useAction: () => async () => {
    const { setOpen, setPermissionsTab } = inspectorStore.getState();
    // Awaited first: if opening fails, the tab stays as it was.
    await setOpen(true);
    await setPermissionsTab('policy');
  },
};
