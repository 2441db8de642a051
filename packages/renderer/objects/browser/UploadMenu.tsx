/*
 * Offers files, folders or a URL as the source of an upload. The first two call the handlers
 * passed in, while the URL opens a tool of its own. While earlier choices are still being handed
 * over the button stays focusable but the menu refuses to open, so nothing can be started twice.
 */
import { FileUp, FolderUp, Link, Upload } from 'lucide-react';
import { useState } from 'react';
import {
  Button,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuTrigger,
} from '../../ui/index.ts';
import type { OpenTool } from '../../window/index.ts';

export interface UploadMenuProps {
  openTool: OpenTool;
  onUploadFiles: () => void;
  onUploadFolders: () => void;
  /** What was chosen last is being handed over. */
  isUploadPending: boolean;
}

/** The toolbar's button that asks where the uploads come from. */
export function UploadMenu({ openTool, onUploadFiles, onUploadFolders, isUploadPending }: UploadMenuProps) {
  // The open state is held here, not by the menu, so that opening can be turned down: a request to
  // open during a pending upload is stored as false. A request to close always goes through.
  const [isOpen, setOpen] = useState(false);
  return (
    <DropdownMenu open={isOpen} onOpenChange={(next) => setOpen(next && !isUploadPending)}>
      <DropdownMenuTrigger asChild>
        {/* Not `disabled`, which would take the focus away from it. */}
        <Button variant="outline" size="sm" aria-label="Upload" aria-disabled={isUploadPending}>
          <Upload aria-hidden />
          <span className="@max-2xl:hidden">Upload</span>
        </Button>
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <DropdownMenuLabel>UPLOAD SOURCE</DropdownMenuLabel>
        <DropdownMenuItem onSelect={onUploadFiles}>
          <FileUp />
          Files from file system
        </DropdownMenuItem>
        <DropdownMenuItem onSelect={onUploadFolders}>
          <FolderUp />
          Folders from file system
        </DropdownMenuItem>
        <DropdownMenuItem onSelect={() => openTool('upload-from-url')}>
          <Link />
          Directly from URL
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
