import { Download, Link, RefreshCw } from 'lucide-react';
import { Button } from '../Button.tsx';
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
import { Section } from './Section.tsx';

/** What opens over the window. */
export function Overlays() {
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
