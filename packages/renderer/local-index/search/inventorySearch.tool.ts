import { ListTree } from 'lucide-react';
import type { Tool } from '../../window/index.ts';

/** Finds objects by what the local index knows of them. */
export const inventorySearch: Tool = {
  id: 'inventory',
  on: 'folder',
  label: 'Inventory index',
  icon: ListTree,
  menu: [3, 6],
  dialog: async () => (await import('./InventorySearchDialog.tsx')).InventorySearchDialog,
};
