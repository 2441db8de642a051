/*
 * Lays out the Inspector's toggle, the button for a new folder and the two menus as one row of
 * siblings for the toolbar. The toggle works on the shared `inspectorStore`, while the rest works
 * through the props, which are passed whole to both menus. In a narrow container the words of the
 * buttons are hidden and only the icons stay, so each button also carries an `aria-label`.
 */
import { FolderPlus, PanelRight } from 'lucide-react';
import { useStore } from 'zustand';
import { Button, KeyHint, Tooltip, TooltipContent, TooltipTrigger } from '../../ui/index.ts';
import { inspectorStore, shortcutLabel } from '../../window/index.ts';
import { MoreMenu, type MoreMenuProps } from './MoreMenu.tsx';
import { UploadMenu, type UploadMenuProps } from './UploadMenu.tsx';

/** What can be done in the shown folder, and the Inspector's switch. */
export function BrowserActions(props: UploadMenuProps & MoreMenuProps) {
  // Selecting just `open` keeps other changes in the store from rendering the toolbar again.
  const isInspectorOpen = useStore(inspectorStore, ({ open }) => open);
  return (
    <>
      <Tooltip>
        <TooltipTrigger asChild>
          <Button
            variant="ghost"
            size="sm"
            aria-label="Inspector"
            aria-pressed={isInspectorOpen}
            onClick={() => inspectorStore.getState().toggleOpen()}
            className="aria-pressed:bg-selected"
          >
            <PanelRight aria-hidden />
            <span className="@max-3xl:hidden">Inspector</span>
          </Button>
        </TooltipTrigger>
        <TooltipContent>
          Details of the selected object <KeyHint>{shortcutLabel('⌘\\')}</KeyHint>
        </TooltipContent>
      </Tooltip>
      <Button
        variant="outline"
        size="sm"
        aria-label="New folder"
        onClick={() => props.openTool('create-folder')}
      >
        <FolderPlus aria-hidden />
        <span className="@max-2xl:hidden">New folder</span>
      </Button>
      <UploadMenu {...props} />
      <MoreMenu {...props} />
    </>
  );
}
