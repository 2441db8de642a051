import { Play } from 'lucide-react';
import { useStore } from 'zustand';
import { cliDialogStore } from '../../connections/index.ts';
import { Button, ToolDialogBody, ToolDialogFooter } from '../../ui/index.ts';
import { CommandField } from './CommandField.tsx';
import { TemplateFields } from './TemplateFields.tsx';
import { TerminalOutput } from './TerminalOutput.tsx';
import { type TerminalContext, useTerminalCommand } from './useTerminalCommand.ts';
import { canRun, useTerminalRun } from './useTerminalRun.ts';

interface Props extends TerminalContext {
  prefilledCommand: string;
}

/** Where commands are written and run, and what they have printed. */
export function Terminal({ prefilledCommand, ...context }: Props) {
  const writing = useTerminalCommand(prefilledCommand, context);
  const { isRunning, runTerminalCommand } = useTerminalRun();
  const closeCLI = useStore(cliDialogStore, (dialog) => dialog.closeCLI);
  const { command } = writing;
  const run = () => {
    if (canRun(command)) void runTerminalCommand(command);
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
