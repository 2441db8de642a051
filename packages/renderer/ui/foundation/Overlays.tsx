/*
 * Puts samples of a sheet, a tool dialog, a menu and a popover behind buttons, next to a single
 * icon button. The sheet, menu and popover are given no `open`, so they keep track of that
 * themselves, while `Tool` holds it in its own state. The page test finds four of the buttons by
 * their text, so a new wording has to be changed there too.
 */
import { Download, Link, RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { Button } from '../Button.tsx';
import { Dialog, DialogDescription, DialogTitle } from '../Dialog.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '../DropdownMenu.tsx';
import { IconButton } from '../IconButton.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '../Popover.tsx';
import { Sheet, SheetContent, SheetDescription, SheetHeader, SheetTitle, SheetTrigger } from '../Sheet.tsx';
import { ToolDialogBody, ToolDialogContent, ToolDialogFooter, ToolDialogHeader } from '../ToolDialog.tsx';
import { Section } from './Section.tsx';

/** What opens over the window. */
export function Overlays() {
  // `asChild` lets a trigger act through the `Button` inside it; without it, one button would be
  // nested in another. The popover has no title part, so its name comes from `aria-label`. Its
  // 1.85 GB is the sum of the two objects in the table of `Data`: 48.2 MB and 1.8 GB make 1.8482
  // GB, rounded.
  return (
    <Section
      title="Overlays and menus"
      description="Keyboard-dismissable surfaces with consistent focus, elevation, and reduced-motion behavior"
    >
      <div className="flex flex-wrap items-center gap-3">
        <Sheet>
          <SheetTrigger asChild>
            <Button variant="outline">Open details sheet</Button>
          </SheetTrigger>
          <SheetContent>
            <SheetHeader>
              <SheetTitle>Object details</SheetTitle>
              <SheetDescription>Metadata and storage settings for reports/2026.csv.</SheetDescription>
            </SheetHeader>
          </SheetContent>
        </Sheet>
        <Tool />
        <DropdownMenu>
          <DropdownMenuTrigger asChild>
            <Button variant="outline">Object actions</Button>
          </DropdownMenuTrigger>
          <DropdownMenuContent align="start">
            <DropdownMenuLabel>Object actions</DropdownMenuLabel>
            <DropdownMenuSeparator />
            <DropdownMenuItem>
              <Download />
              Download
            </DropdownMenuItem>
            <DropdownMenuItem>
              <Link />
              Copy S3 URI
            </DropdownMenuItem>
          </DropdownMenuContent>
        </DropdownMenu>
        <Popover>
          <PopoverTrigger asChild>
            <Button variant="outline">Storage summary</Button>
          </PopoverTrigger>
          <PopoverContent align="start" aria-label="Storage summary">
            <p className="font-medium">Standard storage</p>
            <p className="text-muted">2 objects use 1.85 GB.</p>
          </PopoverContent>
        </Popover>
        <IconButton label="Refresh object metadata">
          <RefreshCw />
        </IconButton>
      </div>
    </Section>
  );
}

/**
 * Opens its dialog from a plain button instead of a trigger, so the open state has to be kept
 * here.
 */
function Tool() {
  // Three places set this: the opening button, the one in the footer, and the dialog itself
  // through `onOpenChange`. Without the last, Escape could not close it.
  const [open, setOpen] = useState(false);
  // Each text serves as the key of its own block, so the two must stay different.
  return (
    <>
      <Button variant="outline" onClick={() => setOpen(true)}>
        Open tool dialog
      </Button>
      <Dialog open={open} onOpenChange={setOpen}>
        <ToolDialogContent>
          <ToolDialogHeader>
            <DialogTitle>Compare objects</DialogTitle>
            <DialogDescription>Two versions of reports/2026.csv, side by side.</DialogDescription>
          </ToolDialogHeader>
          <ToolDialogBody className="grid grid-cols-2 gap-4">
            {['date,total\n2026-01,18', 'date,total\n2026-01,18\n2026-02,21'].map((text) => (
              <pre key={text} className="rounded-md border border-line bg-canvas p-3 font-mono text-code">
                {text}
              </pre>
            ))}
          </ToolDialogBody>
          <ToolDialogFooter>
            <Button onClick={() => setOpen(false)}>Close</Button>
          </ToolDialogFooter>
        </ToolDialogContent>
      </Dialog>
    </>
  );
}
