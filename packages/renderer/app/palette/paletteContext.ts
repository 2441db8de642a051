import type { ToastRequest } from '../../ui/index.ts';
import type { NavigateWorkspace, WorkspaceMode } from '../../window/index.ts';

/** A promise of false means that the user kept unsaved edits instead. */
type Outcome = unknown;

/** How the palette reaches the rest of the window. */
export interface CommandPaletteProps {
  currentWorkspace: WorkspaceMode;
  selectedBucket: string | undefined;
  /** Shows the bucket in Browse: in this folder, or where the user left it. */
  onSelectBucket: (bucket: string, prefix?: string) => Outcome;
  onNavigateWorkspace: NavigateWorkspace;
  onOpenBucketSurface: (tool: string, tab?: string) => Outcome;
  onOpenDocs: (pageId?: string, section?: string) => Outcome;
  onOpenLegal: (docId: string) => Outcome;
  onCloudFrontAction: (action: string) => Outcome;
  onToggleSidebar: () => void;
  /** Opens Folder Sync where the user is. */
  onOpenFolderSync: () => void;
}

/** What a row needs to run. */
export interface PaletteContext extends CommandPaletteProps {
  push: (toast: ToastRequest) => void;
}
