import { useEffect, useState } from 'react';
import { Dialog, DialogContent, DialogDescription, DialogTitle, useToast } from '../../ui/index.ts';
import {
  freshToken,
  inspectorStore,
  readRecentCommands,
  takePendingPaletteQuery,
} from '../../window/index.ts';
import { PaletteSearch } from './PaletteSearch.tsx';
import type { CommandPaletteProps } from './paletteContext.ts';
import { runPaletteItem } from './runPaletteItem.ts';

const close = () => inspectorStore.getState().setPaletteOpen(false);

/** Finds and runs everything the window can do, from the keyboard. */
export function CommandPalette(props: CommandPaletteProps) {
  const { push } = useToast();
  const { isOpen, token, query, recentCommands } = useOpening();
  return (
    <Dialog open={isOpen} onOpenChange={close}>
      <DialogContent
        hideClose
        data-feedback-surface="command-palette"
        className="top-[14dvh] bottom-auto my-0 flex max-w-170 flex-col gap-0 overflow-hidden p-0"
        // The focus stays in the search field, wherever the user clicks.
        onMouseDown={(event) => event.target instanceof HTMLInputElement || event.preventDefault()}
      >
        <DialogTitle className="sr-only">Command Palette</DialogTitle>
        <DialogDescription className="sr-only">
          Search every Corvane feature. Press Enter to run, Shift+Enter to open its documentation.
        </DialogDescription>
        <PaletteSearch
          key={token}
          initialQuery={query}
          recentCommands={recentCommands}
          currentWorkspace={props.currentWorkspace}
          selectedBucket={props.selectedBucket}
          onRun={(item) => {
            close();
            void runPaletteItem(item, { ...props, push });
          }}
          onOpenDocs={({ pageId, section }) => {
            close();
            props.onOpenDocs(pageId, section);
          }}
        />
      </DialogContent>
    </Dialog>
  );
}

/** Whether the palette is open, and what it starts with, taken anew each time that it opens. */
function useOpening() {
  const [opening, setOpening] = useState({
    isOpen: false,
    token: 0,
    query: '',
    recentCommands: [] as readonly string[],
  });
  useEffect(() => {
    const unsubscribe = inspectorStore.subscribe(({ paletteOpen }, before) => {
      if (paletteOpen === before.paletteOpen) return;
      if (!paletteOpen) setOpening((last) => ({ ...last, isOpen: false }));
      else
        setOpening({
          isOpen: true,
          token: freshToken(),
          query: takePendingPaletteQuery(),
          recentCommands: readRecentCommands(),
        });
    });
    return () => {
      unsubscribe();
      // After a crash the window is drawn anew, and the palette can be opened again.
      close();
    };
  }, []);
  return opening;
}
