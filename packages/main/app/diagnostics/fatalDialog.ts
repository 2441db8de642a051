/*
 * Asks the user what to do after an unexpected error, and carries out the answer. Copying,
 * quitting and logging come in through the options, so this code handles only the order of the
 * steps. The copy starts once the first box is answered, and a second box then tells whether it
 * worked.
 */
import { DIAGNOSTICS_REDACTION_NOTE } from '@corvane/bridge/app/diagnostics.ts';
import type { Shell } from '@corvane/shell';

interface FatalDialogOptions {
  dialog: Pick<Shell['dialogs'], 'showMessageBox'>;
  /** Copies the report, redacted. */
  copyDiagnostics: () => Promise<void>;
  /** Makes what went wrong with that fit to be shown and logged. */
  describeFailure: (error: unknown) => string;
  quit: () => void;
  log: Pick<Shell['log'], 'warn'>;
}

/** Tells the user of an unexpected error and offers to copy a report about it, or to quit. */
export async function showFatalDialog(message: string, options: FatalDialogOptions): Promise<void> {
  const { dialog, copyDiagnostics, describeFailure, quit, log } = options;
  const { response } = await dialog.showMessageBox({
    type: 'error',
    title: 'Corvane hit an unexpected error',
    message: 'Corvane hit an unexpected error and may not work correctly until it restarts.',
    detail: `${message}\n\nCopy diagnostics puts a redacted report on the clipboard that you can paste into an email to support. ${DIAGNOSTICS_REDACTION_NOTE} Nothing is sent automatically.`,
    buttons: ['Copy diagnostics', 'Continue', 'Quit'],
    cancelId: 1,
  });
  // The response is the index of the button: 0 copies, 1 goes on, 2 quits. Dismissing the box
  // gives 1 through `cancelId`, so it neither quits nor touches the clipboard.
  if (response === 2) quit();
  if (response !== 0) return;
  try {
    await copyDiagnostics();
  } catch (error) {
    // The error is described once, and the log and the box both get that text, not the error
    // itself.
    const failure = describeFailure(error);
    log.warn('[CrashGuard] Could not copy diagnostics', failure);
    await dialog.showMessageBox({
      type: 'warning',
      title: "Couldn't copy diagnostics",
      message: "Corvane couldn't copy the diagnostics to the clipboard.",
      detail: `${failure}\n\nYou can also copy them later from the profile menu: Contact support → Copy diagnostics for support.`,
    });
    return;
  }
  await dialog.showMessageBox({
    type: 'info',
    title: 'Diagnostics copied',
    message: 'Diagnostics copied to the clipboard.',
    detail:
      'Paste them into an email to support. Review the text before sending; nothing is sent automatically.',
  });
}
