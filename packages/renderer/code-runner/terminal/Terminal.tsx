/*
 * Joins the writing of a command to its running. `useTerminalCommand` holds the text, which the
 * template fields and the editor both change; the button and the editor's shortcut share one
 * `run`, which hands the text to `useRun`. The result does not come back through here: it is kept
 * in `cliRunsStore`, where `TerminalOutput` reads it.
 */
import { Play } from 'lucide-react';
import { useStore } from 'zustand';
import { cliDialogStore } from '../../connections/index.ts';
import { Button, ToolDialogBody, ToolDialogFooter } from '../../ui/index.ts';
import { useRun } from '../runs/useRun.ts';
import { CommandField } from './CommandField.tsx';
import { cliRunsStore } from './cliRunsStore.ts';
import { TemplateFields } from './TemplateFields.tsx';
import { TerminalOutput } from './TerminalOutput.tsx';
import { type TerminalContext, useTerminalCommand } from './useTerminalCommand.ts';

interface Props extends TerminalContext {
  prefilledCommand: string;
}

/**
 * Kept outside the component, so that `useRun` gets the same object on each render.
 */
const notices = {
  succeeded: () => ({ title: 'Command Executed', message: 'Command executed successfully.' }),
  failedTitle: 'Command Failed',
  failed: 'Command execution failed.',
};

/** Whether it is a command, and not a comment that says what is missing. */
const canRun = (command: string) => command.trim() !== '' && !command.startsWith('#');

/** Where commands are written and run, and what they have printed. */
export function Terminal({ prefilledCommand, ...context }: Props) {
  const writing = useTerminalCommand(prefilledCommand, context);
  const { isRunning, run: runCommand } = useRun(cliRunsStore, notices);
  const closeCLI = useStore(cliDialogStore, (dialog) => dialog.closeCLI);
  const { command } = writing;
  const run = () => {
    // The shortcut gets here even while the button is disabled, so the check is made again. '#
    // Fill in required parameters: bucketName' is held back, and ' aws s3 ls ' runs as 'aws s3
    // ls'.
    if (canRun(command)) void runCommand(command.trim());
  };
  return (
    <>
      {/* However many fields a template has, the output stays in sight. */}
      <ToolDialogBody className="flex flex-col gap-4">
        <div className="grid gap-5 md:min-h-52 md:grid-cols-2 md:grid-rows-[minmax(0,1fr)]">
          <TemplateFields {...writing} />
          <CommandField command={command} onChange={writing.write} onRun={run} />
        </div>
        <TerminalOutput />
      </ToolDialogBody>
      <ToolDialogFooter>
        <Button variant="outline" onClick={closeCLI}>
          Close
        </Button>
        <Button disabled={!canRun(command)} loading={isRunning} loadingText="Running command…" onClick={run}>
          <Play aria-hidden />
          Run Command
        </Button>
      </ToolDialogFooter>
    </>
  );
}
