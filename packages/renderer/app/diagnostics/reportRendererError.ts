import { describeError } from '@corvane/bridge/app/describeError.ts';
import { type RendererErrorReport, reportLimits } from '@corvane/bridge/app/diagnostics.ts';
import { rateLimit } from '@corvane/bridge/app/rateLimit.ts';
import { safeTruncate } from '@corvane/bridge/app/redaction/index.ts';

const mayReport = rateLimit(10, 60_000);

/** Reports every error that nothing in the window caught, until the returned function is called. */
export function installRendererErrorReporting(target: Window = window): () => void {
  const onError = ({ error, message }: ErrorEvent) =>
    void reportRendererError('window.onerror', error || message || 'Unknown error');
  const onRejection = ({ reason }: PromiseRejectionEvent) =>
    void reportRendererError('unhandledrejection', reason || 'Unhandled promise rejection');
  target.addEventListener('error', onError);
  target.addEventListener('unhandledrejection', onRejection);
  return () => {
    target.removeEventListener('error', onError);
    target.removeEventListener('unhandledrejection', onRejection);
  };
}

/**
 * Tells the main process of an error, which keeps it for the diagnostics text. Answers false when the report was
 * not sent, as after ten within a minute.
 */
export function reportRendererError(
  kind: RendererErrorReport['kind'],
  error: unknown,
  componentStack?: string | null,
  now = Date.now(),
): boolean {
  if (!mayReport(now)) return false;
  const { message, stack } = normalizeReportedError(error);
  try {
    api
      .diagnosticsReportRendererError({
        kind,
        message: safeTruncate(message, reportLimits.message),
        ...(stack && { stack: safeTruncate(stack, reportLimits.stack) }),
        ...(componentStack && { componentStack: safeTruncate(componentStack, reportLimits.stack) }),
      })
      .catch(() => {});
    return true;
  } catch {
    return false;
  }
}

/** The message and stack of whatever was thrown. */
export function normalizeReportedError(error: unknown): { message: string; stack?: string } {
  return describeError(error, reportLimits.message);
}
