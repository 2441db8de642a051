/*
 * Turns facts that the caller has gathered into one text which the user can read and pass on. It
 * looks nothing up itself, neither clock nor files, so the same input gives the same text. The
 * sections are joined first and redacted together at the end. The words for the channel and the
 * sign-in come from two exported functions, of which the builder calls only the first; the caller
 * passes the other's result or a word of its own.
 */
import type { DiagnosticsFlags } from '@corvane/bridge/app/diagnostics.ts';
import { redactDiagnostics } from '@corvane/bridge/app/redaction/index.ts';
import type { AuthMode } from '@corvane/bridge/connections/signIn.ts';
import { type CapturedError, formatCapturedErrors } from './capturedErrors.ts';

/** What the user should know before they hand the text on. */
export const DIAGNOSTICS_PRIVACY_NOTE =
  'Keys, tokens, emails, account IDs, ARNs and file paths are removed from this report. Bucket and object names in log lines may remain, as may an account ID written without an account label — review the text before sending. Nothing is sent automatically.';

/** How the user is signed in, as far as the diagnostics text tells. */
export interface DiagnosticsSession {
  /**
   * Null means that there is no sign-in, which is told as “none”.
   */
  authMode: AuthMode | null;
  /** The session speaks to a compatible server. */
  compatibleEndpoint: boolean;
}

interface BundleInput {
  appVersion: string;
  packaged: boolean;
  platform: string;
  osRelease: string;
  arch: string;
  shellVersion: string;
  runtimeVersion: string;
  webEngineVersion: string;
  uptimeSeconds: number;
  generatedAt: Date;
  authMethod: string;
  /** -1 when unknown. */
  profileCount: number;
  errors: readonly CapturedError[];
  suppressedLogCount: number;
  logLines: readonly string[];
  flags: DiagnosticsFlags;
  /** For the redaction, like the endpoints. */
  homeDir: string;
  customEndpoints: readonly unknown[];
}

/** Writes the diagnostics text, redacted. */
export function buildDiagnosticsBundle(input: BundleInput): string {
  const { errors, suppressedLogCount, logLines, flags, homeDir, customEndpoints } = input;
  // Sorting by name makes two reports easy to compare; the list is a new one, so the flags
  // themselves keep their order.
  const flagLines = Object.entries(flags)
    .sort(([a], [b]) => a.localeCompare(b))
    .map(([name, value]) => `  ${name}: ${value}`);
  // The count is mentioned only when errors are absent from the log, as these may still stand in
  // the list below.
  const suppressed =
    suppressedLogCount > 0 ? `, ${suppressedLogCount} not written to the log because of rate limiting` : '';
  const text = [
    'Corvane diagnostics',
    `Generated: ${input.generatedAt.toISOString()}`,
    `App version: ${input.appVersion}`,
    `Channel: ${channelOf(input.appVersion, input.packaged)}`,
    `OS: ${input.platform} ${input.osRelease} (${input.arch})`,
    `Shell: ${input.shellVersion}  Node.js: ${input.runtimeVersion}  Web engine: ${input.webEngineVersion}`,
    `Uptime: ${formatUptime(input.uptimeSeconds)}`,
    `Auth method: ${input.authMethod}`,
    `Saved profiles: ${input.profileCount}`,
    '',
    'Feature flags:',
    ...(flagLines.length > 0 ? flagLines : ['  (none reported)']),
    '',
    `Recent errors (last ${errors.length}${suppressed}):`,
    formatCapturedErrors(errors),
    '',
    `Log tail (last ${logLines.length} lines):`,
    ...(logLines.length > 0 ? logLines : ['(log file unavailable)']),
    '',
    DIAGNOSTICS_PRIVACY_NOTE,
  ].join('\n');
  // The redaction runs over the finished text, so a line added above is covered too. The endpoints
  // are passed along so that addresses on the user's own servers are recognised as well.
  return redactDiagnostics(text, homeDir, { customEndpoints });
}

/** The kind of sign-in in one word. */
export function authMethodKind({ authMode, compatibleEndpoint }: DiagnosticsSession): string {
  // This has to come first: a session with a compatible server can also have the mode “accessKey”,
  // and would be called “static” below.
  if (compatibleEndpoint) return 'compatible';
  return authMode === 'accessKey' ? 'static' : (authMode ?? 'none');
}

/** "beta" for 2.6.0-beta.3, "stable" for 2.6.0. */
export function channelOf(version: string, packaged: boolean): string {
  // Takes what stands between the first hyphen and the next: “beta.3” for 2.6.0-beta.3, and an
  // empty text for 2.6.0.
  const label = version.split('-')[1] ?? '';
  // Cuts digits and dots off the end, so “beta.3” gives “beta”. If nothing remains, as with “7”,
  // the whole label is used, and without any label the channel is “stable”.
  const channel = label.replace(/[\d.]+$/, '') || label || 'stable';
  return packaged ? channel : `${channel} (unpackaged dev build)`;
}

function formatUptime(uptimeSeconds: number): string {
  // Parts of a second are dropped and a negative time counts as zero.
  const seconds = Math.max(0, Math.floor(uptimeSeconds));
  // Hours are not turned into days: 93,725 seconds are 26 hours with 125 seconds left over,
  // written as “26h 2m 5s”.
  return `${Math.floor(seconds / 3600)}h ${Math.floor((seconds % 3600) / 60)}m ${seconds % 60}s`;
}
