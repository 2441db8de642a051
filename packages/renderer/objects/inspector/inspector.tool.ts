import { PanelRight } from 'lucide-react';
import { inspectorStore, shortcutLabel, type Tool } from '../../window/index.ts';

/** Opens or closes the pane beside the list. */
export const inspector: Tool = {
  id: 'inspector-toggle',
  on: 'folder',
  label: 'Inspector',
  icon: PanelRight,
  menu: [1, 1],
  useOffer: () => ({ hint: shortcutLabel('⌘\\') }),
  useAction: () => () => inspectorStore.getState().toggleOpen(),
};
