/*
 * Opens the palette by setting a flag in a shared store. From a window width of 54rem the button
 * shows a caption and the shortcut, below that only the icon. The screen reader text is there at
 * either width.
 */
import { Command } from 'lucide-react';
import { Button, KeyHint, Tooltip, TooltipContent, TooltipTrigger } from '../../ui/index.ts';
import { inspectorStore, shortcutLabel } from '../../window/index.ts';

/** Opens the command palette; a narrow window shows only its icon. */
export function PaletteButton() {
  // The store is read on the click, so the button does not render again when it changes.
  return (
    <Tooltip>
      <TooltipTrigger asChild>
        <Button
          variant="outline"
          size="sm"
          className="w-compact min-w-compact shrink px-0 font-normal text-muted min-[54rem]:w-64 min-[54rem]:pr-1 min-[54rem]:pl-2.5"
          onClick={() => inspectorStore.getState().setPaletteOpen(true)}
        >
          <Command aria-hidden />
          <span className="sr-only">Open command palette</span>
          <span className="hidden flex-1 text-left min-[54rem]:block">Jump to…</span>
          <KeyHint className="hidden min-[54rem]:inline-flex">{shortcutLabel('⌘K')}</KeyHint>
        </Button>
      </TooltipTrigger>
      <TooltipContent>Command palette (⌘/Ctrl+K)</TooltipContent>
    </Tooltip>
  );
}
