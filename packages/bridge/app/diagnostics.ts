import { orEmpty, packed, reply, request } from '../declare.ts';
import type { Done, Failure } from '../failure.ts';

/** Where the interface caught an error. */
export const reportKinds = ['boundary', 'window.onerror', 'unhandledrejection'] as const;

/** An error that the interface caught itself. */
export interface RendererErrorReport {
  kind: (typeof reportKinds)[number];
  message: string;
  stack?: string;
  /** The components around the one that failed. */
  componentStack?: string;
}

/** Lengths that a report's texts are cut to, on both sides. */
export const reportLimits = { message: 4_000, stack: 20_000 } as const;

/** Short facts about the interface: how it is set, not what it shows. */
export type DiagnosticsFlags = Record<string, boolean | number | string>;

/** What the redaction of the diagnostics text does and does not do, for whoever is about to hand it on. */
export const DIAGNOSTICS_REDACTION_NOTE =
  'Keys, tokens, emails, account IDs, ARNs and file paths are removed. Bucket and object names in log lines may remain, as may an account ID written without an account label — review the text before sending.';

type DiagnosticsBundle = { success: true; bundle: string } | Failure;

export type SavedDiagnostics =
  | { success: true; filePath: string; bytes: number }
  | { success: false; canceled: true; error?: undefined }
  | (Failure & { canceled?: undefined });

/** Reports of the interface's own errors, and the text that a user can send to support. */
export const diagnosticsRequests = {
  diagnosticsReportRendererError: request<RendererErrorReport, Done>(
    'diagnostics:reportRendererError',
    'reads',
  ),
  diagnosticsBundle: packed(
    'diagnostics:bundle',
    'reads',
    orEmpty<{ flags?: DiagnosticsFlags }>,
    reply<DiagnosticsBundle>(),
  ),
  /** Saves the text that the user has previewed, or a fresh one, where the user chooses. */
  diagnosticsExportBundle: packed(
    'diagnostics:exportBundle',
    'reads',
    orEmpty<{ flags?: DiagnosticsFlags; bundle?: string }>,
    reply<SavedDiagnostics>(),
  ),
};
