/*
 * Connects the diagnostics requests of the window to the crash guard, the log and the save dialog.
 * Reports of errors go into the guard's buffer; a bundle is later built from that buffer, the end
 * of the log and facts about the program. An export saves the text that the window sends back, or
 * builds a new one when that text cannot be used. The same builder is handed to the crash guard,
 * so both ways lead to the same kind of report.
 */
import { homedir, release } from 'node:os';
import { diagnosticsRequests } from '@corvane/bridge/app/diagnostics.ts';
import { rateLimit } from '@corvane/bridge/app/rateLimit.ts';
import { redactDiagnostics } from '@corvane/bridge/app/redaction/index.ts';
import type { Shell, ShellWindow } from '@corvane/shell';
import { writeForOwner } from '../../disk/writeForOwner.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { answer } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { fieldsOf } from '../../requests/isRecord.ts';
import { validateFlags, validateRendererErrorReport } from './checkInput.ts';
import type { CrashGuard } from './crashGuard.ts';
import { authMethodKind, buildDiagnosticsBundle, type DiagnosticsSession } from './diagnosticsBundle.ts';
import { readLogTail } from './readLogTail.ts';

/**
 * Counted in UTF-16 units, as `length` does. A longer text is not cut: it is set aside and a new
 * report is built.
 */
const MAX_PREVIEWED_BUNDLE_CHARS = 2 * 1024 * 1024;

export interface DiagnosticsOptions {
  shell: Pick<Shell, 'version' | 'packaged' | 'log' | 'dialogs' | 'requests'> & {
    windows: Pick<Shell['windows'], 'versions'>;
  };
  crashGuard: CrashGuard;
  getSession: () => DiagnosticsSession;
  /** How many accounts are saved; may fail. */
  getProfileCount: () => number;
  getMainWindow: () => ShellWindow | null;
  /** The endpoints of compatible servers that the user has set up, for the redaction; may fail. */
  getCustomEndpoints: () => readonly unknown[];
}

/** Answers the requests about diagnostics, and gives the crash guard the same text to copy. */
export function registerDiagnosticsIPCHandlers(options: DiagnosticsOptions): void {
  const { shell, crashGuard, getMainWindow } = options;
  const { requests, dialogs, log } = shell;
  // One limit for each registration, shared by whatever pages send reports: 30 within 60,000 ms.
  const mayReport = rateLimit(30, 60_000, Date.now());
  // A failing getter counts as an empty list, so it stops neither the building nor the saving of a
  // report.
  const getCustomEndpoints = () => orElse(options.getCustomEndpoints, []);

  // Collects everything at the moment of the call. The log is read before the errors are listed,
  // so an error recorded during that read is still included. A failing `getSession` is not caught
  // here and rejects the whole build, which the handlers below turn into a failed reply.
  const build = async (flags?: unknown) => {
    const versions = await shell.windows.versions();
    return buildDiagnosticsBundle({
      appVersion: shell.version,
      packaged: shell.packaged,
      platform: process.platform,
      osRelease: release(),
      arch: process.arch,
      shellVersion: versions?.program ?? 'unknown',
      runtimeVersion: process.versions.node,
      webEngineVersion: versions?.engine ?? 'unknown',
      uptimeSeconds: process.uptime(),
      generatedAt: new Date(),
      authMethod: authMethodKind(options.getSession()),
      profileCount: orElse(options.getProfileCount, -1),
      logLines: await readLogTail(log.path),
      errors: crashGuard.buffer.list(),
      suppressedLogCount: crashGuard.suppressedLogCount(),
      flags: validateFlags(flags),
      homeDir: homedir(),
      customEndpoints: getCustomEndpoints(),
    });
  };

  /** The text as the user has seen it, redacted once more as it comes from the window; else a fresh one. */
  const previewed = (bundle: unknown) =>
    typeof bundle === 'string' && bundle && bundle.length <= MAX_PREVIEWED_BUNDLE_CHARS
      ? redactDiagnostics(bundle, homedir(), { customEndpoints: getCustomEndpoints() })
      : undefined;

  // Takes away handlers from an earlier registration, so that this function can run again on the
  // same registry with new options.
  for (const { channel } of Object.values(diagnosticsRequests)) requests.remove(channel);
  registerHandlers(
    requests,
    diagnosticsRequests,
  )({
    diagnosticsReportRendererError: (input) =>
      answer('Invalid error report', () => {
        // The check comes before the limit, so a malformed report uses up no place. What either of
        // them throws becomes the `error` of the reply.
        const { kind, message, stack, componentStack } = validateRendererErrorReport(input);
        if (!mayReport(Date.now())) throw new Error('Too many error reports; dropped');
        const components = componentStack && `Component stack:${componentStack}`;
        // Joins whichever stacks there are. `at draw` and a component stack of `\n    at List`
        // give `at draw`, `Component stack:` and `    at List` on three lines; with neither, the
        // stack is an empty string.
        crashGuard.record('renderer', kind, message, [stack, components].filter(Boolean).join('\n'));
        return {};
      }),

    async diagnosticsBundle(input) {
      try {
        return { success: true, bundle: await build(fieldsOf(input).flags) };
      } catch (error) {
        // The cause stays in the log, and the window gets a fixed sentence.
        log.warn('[diagnostics] Could not build bundle', messageOf(error));
        return { success: false, error: 'Could not build diagnostics' };
      }
    },

    async diagnosticsExportBundle(input) {
      try {
        const { flags, bundle } = fieldsOf(input);
        // The text is settled before the dialog opens, so what happens while the user picks a
        // place does not change it. The flags matter only when a new report is built.
        const text = previewed(bundle) ?? (await build(flags));
        const chosen = await dialogs.showSaveDialog({
          parent: getMainWindow(),
          title: 'Save diagnostics',
          defaultPath: `corvane-diagnostics-${new Date().toISOString().slice(0, 10)}.txt`,
          filters: [{ name: 'Text', extensions: ['txt'] }],
        });
        // Cancelling is the user's choice, so the reply carries no `error` and nothing is logged.
        if (chosen.canceled) return { success: false, canceled: true };
        await writeForOwner(chosen.path, text);
        return { success: true, filePath: chosen.path, bytes: Buffer.byteLength(text) };
      } catch (error) {
        log.warn('[diagnostics] Could not save bundle', messageOf(error));
        return { success: false, error: 'Could not save diagnostics' };
      }
    },
  });
  crashGuard.setDiagnosticsProvider(build);
}

/** What a getter answers, or this when it fails. */
function orElse<Value>(get: () => Value, otherwise: Value): Value {
  // Catches only what is thrown at once. A getter that returned a promise would pass its rejection
  // on to the caller.
  try {
    return get();
  } catch {
    return otherwise;
  }
}
