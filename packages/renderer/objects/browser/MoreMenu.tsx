/*
 * Asks `useToolMenu` for the tools that fit a folder and offers them in a dropdown. A choice comes
 * back as the tool's id and goes to `openTool`, so the menu itself carries out nothing.
 */
import { Ellipsis } from 'lucide-react';
import { Button, DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from '../../ui/index.ts';
import { type OpenTool, type ToolSubject, useToolMenu } from '../../window/index.ts';
import { ToolMenuItems } from '../tools/ToolMenuItems.tsx';

export interface MoreMenuProps {
  bucketName: string;
  currentPath: string;
  openTool: OpenTool;
}

/**
 * Handed to `ToolMenuItems` as the titles of the numbered groups.
 */
const headings = { 1: 'BUCKET', 2: 'TRANSFER', 3: 'TOOLS' };

/** The toolbar's button with what else can be done with the bucket and the shown folder. */
export function MoreMenu({ bucketName, currentPath, openTool }: MoreMenuProps) {
  const tools = useToolMenu('folder');
  // `items` is empty because the tools here are meant for the folder as a whole, not for selected
  // entries.
  const subject: ToolSubject = { bucketName, currentPath, items: [] };
  // Stands after the hook, which has to run on every render; with no tools there is no button
  // either.
  if (tools.length === 0) return null;
  return (
    <DropdownMenu modal={false}>
      <DropdownMenuTrigger asChild>
        <Button variant="outline" size="sm" aria-label="More bucket actions">
          <Ellipsis aria-hidden />
          <span className="@max-2xl:hidden">More</span>
        </Button>
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <ToolMenuItems tools={tools} subject={subject} headings={headings} onChoose={(id) => openTool(id)} />
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
