import { FolderPlus, PanelRight, Upload } from 'lucide-react';
import { useStore } from 'zustand';
import { inspectorStore, shortcutLabel, tellNotHereYet } from '../../app/index.ts';
import { Button, KeyHint, Tooltip, TooltipContent, TooltipTrigger } from '../../ui/index.ts';

/** What can be done in the shown folder, and the Inspector's switch. */
export function BrowserActions({ onCreateFolder }: { onCreateFolder: () => void }) {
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
      <Button variant="outline" size="sm" aria-label="New folder" onClick={onCreateFolder}>
        <FolderPlus aria-hidden />
        <span className="@max-2xl:hidden">New folder</span>
      </Button>
      <Button variant="outline" size="sm" aria-label="Upload" onClick={() => tellNotHereYet('Uploading')}>
        <Upload aria-hidden />
        <span className="@max-2xl:hidden">Upload</span>
      </Button>
    </>
  );
}
