import { supportEmail } from '@corvane/bridge/app/product.ts';
import { redactDiagnostics } from '@corvane/bridge/app/redaction/index.ts';
import { normalizeReportedError } from './reportRendererError.ts';

/** Windows hands on no longer link, and says nothing. Elsewhere a program's arguments set the limit. */
const longestLink = () => (navigator.userAgent.includes('Windows') ? 2_000 : 60_000);

/**
 * A mail to support about a crash, for the user to complete and send, redacted like the diagnostics text. The
 * endpoints are those of S3-compatible storage that the user has set up.
 */
export function buildCrashReportMailto(
  error: unknown,
  info?: { componentStack?: string | null | undefined } | null,
  customEndpoints: readonly unknown[] = [],
): string {
  // The window does not know the user's home folder, but paths in one are recognised by their form.
  const redact = (text: string) => redactDiagnostics(text, '', { customEndpoints }).toWellFormed();
  const componentStack = info?.componentStack;
  const { message, stack } = normalizeReportedError(error ?? 'unknown');
  const body = [
    'Hi Corvane team,',
    'Corvane crashed on me. Details below — please let me know if you need anything else.',
    '— Steps that led to the crash:\n(your steps here)',
    '— App version:\n(shown at the bottom of the profile menu)',
    `— Platform:\n${navigator.userAgent || 'unknown'}`,
    `— Error:\n${message}`,
    `— Stack:\n${firstLines(stack, 20) || 'unavailable'}`,
    ...(componentStack ? [`— Component stack:${firstLines(componentStack, 15)}`] : []),
  ].join('\n\n');
  const subject = `Corvane crash report${error instanceof Error ? `: ${error.name}` : ''}`;
  const start = `mailto:${supportEmail}?subject=${encodeURIComponent(redact(subject))}&body=`;
  return start + encodeWithin(redact(body), longestLink() - start.length);
}

function firstLines(text = '', count: number): string {
  return text.split('\n').slice(0, count).join('\n');
}

/** Encodes as much of a text as fits, in whole characters. */
function encodeWithin(text: string, length: number): string {
  let encoded = '';
  for (const character of text) {
    const next = encodeURIComponent(character);
    if (encoded.length + next.length > length) break;
    encoded += next;
  }
  return encoded;
}
