/*
 * Supplies the label, description and icon for each workspace in Home, in display order.
 */
import { FolderOpen, Hammer, type LucideIcon, SlidersHorizontal } from 'lucide-react';
import type { HomeWorkspaceId } from './capabilityCatalog.ts';

interface WorkspaceCard {
  /**
   * Shares its type with the catalogue, so a misspelt id fails to compile. A forgotten or repeated
   * card does not, since the list is a plain array.
   */
  id: HomeWorkspaceId;
  label: string;
  description: string;
  icon: LucideIcon;
}

/** The workspaces by which Home arranges what the program can do, in their order. */
export const homeWorkspaceCards: readonly WorkspaceCard[] = [
  {
    id: 'browse',
    label: 'Browse',
    description: 'Files, previews, transfers, and sharing',
    icon: FolderOpen,
  },
  {
    id: 'operate',
    label: 'Operate',
    description: 'Safety, recovery, cost, delivery, and jobs',
    icon: SlidersHorizontal,
  },
  {
    id: 'build',
    label: 'Build',
    description: 'Data, AI, publishing, and event workflows',
    icon: Hammer,
  },
];
