/*
 * Holds the terminal's code back until the store says open. Closing unmounts the terminal, so a
 * half-written command is gone afterwards.
 */
import { lazy, Suspense } from 'react';
import { useStore } from 'zustand';
import { cliDialogStore } from '../../connections/index.ts';
import type { TerminalContext } from './useTerminalCommand.ts';

/**
 * `lazy` wants a default export, and the dialog has a named one.
 */
const AwsCliTerminalDialog = lazy(async () => ({
  default: (await import('./AwsCliTerminalDialog.tsx')).AwsCliTerminalDialog,
}));

/** `AwsCliTerminalDialog`, loaded once it is opened. */
export function LazyAwsCliTerminalDialog(context: TerminalContext) {
  const isOpen = useStore(cliDialogStore, ({ open }) => open);
  return (
    isOpen && (
      <Suspense>
        <AwsCliTerminalDialog {...context} />
      </Suspense>
    )
  );
}
