/*
 * Draws the command in an editor framed like a terminal window, headed by the profile, the Region
 * and a copy button. It holds no text itself: an edit goes up through `onChange`, and the new text
 * comes back as `command`. The shortcut calls `onRun`, and whether the text may run at all is left
 * to the caller.
 */
import { Suspense } from 'react';
import { useStore } from 'zustand';
import { credentialsStore, useEffectiveRegion } from '../../connections/index.ts';
import {
  Badge,
  CopyButton,
  ItemName,
  LazyCodeEditor,
  runOnCommandEnter,
  ToolDialogPanel,
} from '../../ui/index.ts';
import { shortcutLabel } from '../../window/index.ts';

interface Props {
  command: string;
  onChange: (command: string) => void;
  /**
   * Called whatever the text is, so it must itself turn down an empty command or a `#` comment.
   */
  onRun: () => void;
}

/** Where the command is written, and for whom it will run. */
export function CommandField({ command, onChange, onRun }: Props) {
  const region = useEffectiveRegion();
  // Picks one field, so other changes to the credentials do not by themselves draw the editor
  // again.
  const profileName = useStore(credentialsStore, (connection) => connection.profileName);
  // The shortcut is caught in the capture phase on the element around the editor, before the
  // editor can take Enter as input. That element has a height of its own, so the frame does not
  // collapse while the editor is still loading.
  return (
    <div className="flex min-h-50 min-w-0 flex-col gap-1.5">
      <p className="font-medium text-sm">Command Preview</p>
      <ToolDialogPanel className="scheme-dark flex min-h-0 flex-1 flex-col bg-surface text-ink">
        <div className="flex items-center gap-1.5 border-line border-b px-3 py-1.5">
          {['bg-danger', 'bg-warning', 'bg-success'].map((colour) => (
            <span key={colour} aria-hidden className={`size-2.5 rounded-full ${colour}`} />
          ))}
          <div className="ml-1 min-w-0 flex-1 text-muted text-xs">
            <ItemName name={profileName} />
          </div>
          <Badge variant="secondary">{region}</Badge>
          <CopyButton
            label="Copy Command"
            text={command}
            message="Command copied to clipboard."
            failure="Could not copy command to clipboard."
          />
        </div>
        <div onKeyDownCapture={runOnCommandEnter(onRun)} className="relative min-h-32 flex-1">
          <Suspense>
            <LazyCodeEditor
              aria-label="Command Preview"
              placeholder="Enter AWS CLI command..."
              language="shell"
              autoFocus
              value={command}
              onChange={onChange}
              // Its frame would cut off a ring around it.
              className="absolute inset-0 rounded-b-md -outline-offset-2"
            />
          </Suspense>
        </div>
      </ToolDialogPanel>
      <p className="text-right text-muted text-xs">{shortcutLabel('⌘')}+ Enter to execute</p>
    </div>
  );
}
