/*
 * Lists links to the tools that preview their changes. Tools of a bucket are opened through
 * `onOpenTool` and are held back until a bucket is selected, while the others bring their own
 * `open`. The panel itself makes no changes and reads nothing.
 */
import { FolderSync, GitCompare, History, type LucideIcon } from 'lucide-react';
import { sendWindowEvent, type WorkspaceProps } from '../../window/index.ts';
import { WorkbenchPanel } from '../../workbench/index.ts';
import { LinkList } from '../LinkList.tsx';

interface Preview {
  /** A tool of the selected bucket; the others open without one. */
  tool?: string;
  /**
   * Used only when `tool` is missing.
   */
  open?: () => void;
  icon: LucideIcon;
  title: string;
  description: string;
}

/**
 * Each entry needs either `tool` or `open`, and the type does not enforce it: an entry with
 * neither would be a link that does nothing.
 */
const previews: readonly Preview[] = [
  {
    tool: 'time-travel',
    icon: History,
    title: 'Before you bring back an earlier state',
    description: 'Time Travel lists what a restore would copy, replace and delete.',
  },
  {
    tool: 'cross-profile-sync',
    icon: GitCompare,
    title: 'Before you make two places alike',
    description: 'Compare & sync counts copies and deletions, and stops at the limits that you set.',
  },
  {
    // Goes out as a window event and names no bucket, so this link works without a selection.
    open: () => sendWindowEvent('mirelo:open-folder-sync'),
    icon: FolderSync,
    title: 'Before a folder is synced',
    description: 'Folder Sync shows what the first run would upload, download and delete.',
  },
];

interface Props extends Pick<WorkspaceProps, 'onOpenTool'> {
  hasBucket: boolean;
}

/** Leads to the tools that show their changes before they make them. */
export function DryRuns({ hasBucket, onOpenTool }: Props) {
  return (
    <WorkbenchPanel
      panel="dry-run"
      title="See changes before they are made"
      description="These tools show what they would do, and change nothing until you say so."
    >
      <LinkList
        label="Previews"
        links={previews.map(({ tool, open, ...link }) => ({
          ...link,
          obstacle: tool && !hasBucket ? 'Select a bucket first' : undefined,
          // `tool` goes first, so an `open` beside it would be ignored.
          onOpen: () => (tool ? onOpenTool(tool) : open?.()),
        }))}
      />
    </WorkbenchPanel>
  );
}
