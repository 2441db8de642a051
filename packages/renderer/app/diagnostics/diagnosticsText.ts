import { collectDiagnosticsFlags } from './diagnosticsFlags.ts';

export { DIAGNOSTICS_REDACTION_NOTE } from '@corvane/bridge/app/diagnostics.ts';

/** Has the main process write its redacted text for support. Fails with a sentence for the user. */
export async function fetchDiagnosticsBundle(): Promise<string> {
  const reply = await api.diagnosticsBundle({ flags: collectDiagnosticsFlags() });
  if (reply.success && reply.bundle) return reply.bundle;
  throw new Error((!reply.success && reply.error) || 'Could not build diagnostics');
}

/** Puts the text for support on the clipboard. Fails with a sentence for the user. */
export async function copyDiagnosticsToClipboard(): Promise<void> {
  await api.writeClipboardText(await fetchDiagnosticsBundle());
}
