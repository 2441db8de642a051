/*
 * Lists the runs kept in `cliRunsStore`, with a line for one that is under way and a hint while
 * there is nothing to show. The store lives outside the dialog, so closing the terminal does not
 * by itself empty the list. The area is a reversed column whose resting position is its end, and
 * the effect that scrolls to the newest run relies on that layout.
 */
import { SquareTerminal, Trash2 } from 'lucide-react';
import { useLayoutEffect, useRef } from 'react';
import { useStore } from 'zustand';
import { Button, ToolDialogOutput, useToast } from '../../ui/index.ts';
import { cliRunsStore } from './cliRunsStore.ts';
import { RunView } from './RunView.tsx';

/** What has run for this connection, with the newest in sight. */
export function TerminalOutput() {
  const { push } = useToast();
  const { history, underWay, clear } = useStore(cliRunsStore);
  // Asked for beside the history: during the very first run the history is still empty, and the
  // hint would otherwise stand where 'Executing...' belongs.
  const isRunning = underWay !== undefined;
  const area = useRef<HTMLElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: Whoever has scrolled up is led to what is new.
  useLayoutEffect(() => {
    // In a reversed column 0 is the end, and older runs lie at negative offsets. In an ordinary
    // column this would lead to the oldest run instead.
    area.current?.scrollTo({ top: 0 });
    // Brings the area itself into sight when a run starts, but not when it ends. `nearest` moves
    // nothing if the area is fully visible already.
    if (isRunning) area.current?.scrollIntoView({ block: 'nearest' });
  }, [history, isRunning]);
  return (
    <div className="grid min-w-0 shrink-0 gap-1.5">
      <div className="flex h-compact items-center justify-between">
        <p className="font-medium text-sm">Terminal Output</p>
        {history.length > 0 && (
          <Button
            variant="ghost"
            size="sm"
            onClick={() => {
              // With the history empty this button goes away too, so the toast is what confirms
              // the click.
              clear();
              push({
                variant: 'success',
                title: 'History Cleared',
                message: 'Command history has been cleared.',
              });
            }}
          >
            <Trash2 aria-hidden />
            Clear History
          </Button>
        )}
      </div>
      {/* Laid out from its end, where it stays while it grows. */}
      <ToolDialogOutput
        ref={area}
        aria-label="Terminal Output"
        className="scheme-dark flex h-60 flex-col-reverse bg-surface font-mono text-ink text-xs"
      >
        {history.length === 0 && !isRunning ? (
          <div className="m-auto grid justify-items-center gap-2 text-muted">
            <SquareTerminal aria-hidden className="size-8 opacity-50" />
            Ready to execute commands...
          </div>
        ) : (
          <div className="mb-auto grid gap-4 p-3">
            {history.map((run, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: New runs come last.
              <RunView key={index} run={run} />
            ))}
            {isRunning && <p className="animate-pulse text-muted">Executing...</p>}
          </div>
        )}
      </ToolDialogOutput>
    </div>
  );
}
