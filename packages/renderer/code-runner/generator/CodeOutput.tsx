/*
 * Shows the latest finished run from `codeRunsStore`, or a waiting line while a program runs. The
 * record goes to `Ending` for the badge and to `RunOutput` for the text, which `LongText` lays out
 * in pieces. Clearing empties the history in the shared store, while the maximized state belongs
 * to the parent.
 */
import { Maximize2, Minimize2, SquareTerminal, Trash2 } from 'lucide-react';
import { useLayoutEffect, useRef } from 'react';
import { useStore } from 'zustand';
import { Badge, CopyButton, IconButton, mergeClassNames, ToolDialogOutput } from '../../ui/index.ts';
import { LongText } from '../runs/LongText.tsx';
import { type CodeRunRecord, codeRunsStore } from './codeRunsStore.ts';
import { runnerPromptLabels } from './snippetLanguages.ts';

interface Props {
  isMaximized: boolean;
  /**
   * Gets the state that is wanted next, not the present one.
   */
  onMaximize: (isMaximized: boolean) => void;
}

/** What the program prints that was run last. */
export function CodeOutput({ isMaximized, onMaximize }: Props) {
  const { history, underWay, clear } = useStore(codeRunsStore);
  // The earlier run is hidden as soon as a new one starts, so old output is not taken for new.
  // Without a run there is also no badge, and Clear is disabled.
  const run = underWay ? undefined : history.at(-1);
  const area = useRef<HTMLElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: Its end is shown whenever there is something new.
  useLayoutEffect(() => {
    // In a column that is laid out in reverse, offset 0 is the bottom and earlier lines have
    // negative offsets, so this goes to the newest text. A layout effect does it before the
    // browser paints, which avoids a jump that users could see.
    area.current?.scrollTo({ top: 0 });
  }, [history, underWay]);
  return (
    <section
      aria-label="Terminal"
      className={mergeClassNames(
        'scheme-dark flex flex-col overflow-hidden rounded-md border border-line-strong bg-surface text-ink',
        isMaximized && 'min-h-0 flex-1',
      )}
    >
      <div className="flex shrink-0 items-center gap-2 border-line border-b py-1 pr-1.5 pl-3 text-muted text-xs">
        <SquareTerminal aria-hidden className="size-3.5" />
        Terminal Output
        {run && <Ending run={run} />}
        <div className="ml-auto flex">
          <IconButton label="Clear Output" className="size-6" disabled={!run} onClick={clear}>
            <Trash2 />
          </IconButton>
          <CopyButton
            label="Copy Output"
            text={run?.error || run?.output || ''}
            message="Output copied to clipboard."
            failure="Could not copy the output to clipboard."
          />
          <IconButton
            label={isMaximized ? 'Minimize' : 'Maximize'}
            className="size-6"
            onClick={() => onMaximize(!isMaximized)}
          >
            {isMaximized ? <Minimize2 /> : <Maximize2 />}
          </IconButton>
        </div>
      </div>
      {/* Laid out from its end, where it stays. */}
      <ToolDialogOutput
        ref={area}
        aria-label="Terminal Output"
        className={mergeClassNames(
          'flex flex-col-reverse rounded-none border-0 font-mono text-xs',
          isMaximized ? 'min-h-0 flex-1' : 'h-48',
        )}
      >
        <div className="mb-auto grid min-w-0 gap-2 p-3">
          {underWay && <p className="animate-pulse text-muted">Running code...</p>}
          {run && <RunOutput run={run} />}
          {!underWay && (
            <Prompt>
              <span className="inline-block h-3.5 w-1.5 animate-pulse bg-muted align-middle" />
            </Prompt>
          )}
        </div>
      </ToolDialogOutput>
    </section>
  );
}

/**
 * A time that is missing or 0 is left out: a failure then reads just "Failed", and a success gets
 * no badge. With 1250 they read "Failed after 1250ms" and "Done in 1250ms".
 */
function Ending({ run: { success, executionTime } }: { run: CodeRunRecord }) {
  if (!success)
    return <Badge variant="destructive">Failed{executionTime ? ` after ${executionTime}ms` : ''}</Badge>;
  return executionTime ? <Badge variant="success">Done in {executionTime}ms</Badge> : null;
}

/**
 * A failed run shows its error if it has one, below whatever it printed. With output but no error,
 * the output stands alone, and with neither the reason is "Unknown error". A successful run
 * without output says so instead of leaving the space blank.
 */
function RunOutput({ run: { input, output, error, success } }: { run: CodeRunRecord }) {
  // Where a program has printed its errors itself, they stand in the output.
  const reason = success ? '' : error || (output ? '' : 'Unknown error');
  return (
    <>
      <Prompt>{runnerPromptLabels[input.language]}</Prompt>
      {(output || success) && (
        <div>
          <LongText text={output || 'Code executed successfully (no output)'} />
        </div>
      )}
      {reason && (
        <div className="border-danger border-l-2 pl-3 text-danger">
          <LongText text={reason} />
        </div>
      )}
    </>
  );
}

/**
 * Serves both for the command line of a run and for the blinking cursor that waits. The arrow and
 * the tilde are decoration and are hidden from screen readers.
 */
function Prompt({ children }: { children: React.ReactNode }) {
  return (
    <p className="flex gap-2 text-muted">
      <span aria-hidden className="text-success">
        ➜
      </span>
      <span aria-hidden>~</span>
      {children}
    </p>
  );
}
