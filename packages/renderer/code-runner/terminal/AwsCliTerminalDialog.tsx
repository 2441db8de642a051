/*
 * Shows the AWS CLI terminal in a dialog that is opened, closed and given its first command by
 * `cliDialogStore`. On a server that is not AWS, a notice takes the terminal's place. The
 * prefilled command doubles as the terminal's key: another command mounts it afresh, which is
 * needed because the terminal reads it only as its first state.
 */
import { SquareTerminal } from 'lucide-react';
import { useStore } from 'zustand';
import { cliDialogStore, NeedsAws, useProviderCapabilities } from '../../connections/index.ts';
import {
  Dialog,
  DialogDescription,
  DialogTitle,
  ToolDialogContent,
  ToolDialogHeader,
} from '../../ui/index.ts';
import { Terminal } from './Terminal.tsx';
import type { TerminalContext } from './useTerminalCommand.ts';

/** Runs AWS CLI commands for the active connection. `cliDialogStore` opens it. */
export function AwsCliTerminalDialog(context: TerminalContext) {
  // Opened without a command, the terminal starts with empty text.
  const { open, prefilledCommand = '', closeCLI } = useStore(cliDialogStore);
  // True for a server other than AWS, so the terminal shows when this is false.
  const { isCompatible } = useProviderCapabilities();
  return (
    <Dialog open={open} onOpenChange={closeCLI}>
      <ToolDialogContent className="max-w-4xl">
        <ToolDialogHeader>
          <DialogTitle>
            <SquareTerminal aria-hidden />
            AWS CLI Terminal
          </DialogTitle>
          <DialogDescription>
            Execute AWS CLI commands directly. Choose a template or write your own.
          </DialogDescription>
        </ToolDialogHeader>
        {isCompatible ? (
          <NeedsAws
            feature="The AWS CLI"
            description="It cannot sign in to the server that you are connected to."
          />
        ) : (
          <Terminal key={prefilledCommand} prefilledCommand={prefilledCommand} {...context} />
        )}
      </ToolDialogContent>
    </Dialog>
  );
}
