import { capForRedaction } from './cap.ts';
import { redactEmails } from './emails.ts';
import { parseEndpointHosts } from './endpoints.ts';
import { redactIdentifiers } from './identifiers.ts';
import { redactSecrets } from './secrets.ts';

export interface RedactionOptions {
  /** The endpoints of compatible servers that the user configured: on them, buckets and keys are masked in URLs. */
  customEndpoints?: readonly unknown[];
}

const SIGNATURE = /\b(Signature\s*=\s*)[^&\s,"']+/gi;
const BASIC = /\bBasic\s+[A-Za-z\d+/=_-]{8,}/g;
const HOME_IN_FILE_URL = /(file:\/\/\/(?:home|Users)\/)[^/\s"']+/gi;
const POSIX_HOME = /(?<![^\s"'(=:])(\/(?:home|Users)\/)[^/\s"'\\)]+/g;
const WINDOWS_HOME = /([a-z]:[\\/]+Users[\\/]+)[^\\/\s"')]+/gi;

/**
 * Makes a text fit to be logged, shown or sent to support: secrets, e-mail addresses, accounts, resources,
 * buckets, keys and paths are masked wherever their form gives them away. Never fails, and changes nothing
 * in a text that it has redacted before.
 */
export function redactDiagnostics(text: unknown, homeDir: string, options: RedactionOptions = {}): string {
  return redactCapped(capForRedaction(textOf(text)), homeDir, options);
}

/** The redaction without the cap; its time grows with the text's length, however the text is made. */
export function redactCapped(
  text: string,
  homeDir: string,
  { customEndpoints = [] }: RedactionOptions,
): string {
  const withoutSecrets = redactSecrets(text, homeDir)
    .replace(SIGNATURE, '$1[redacted]')
    .replace(BASIC, 'Basic [redacted]');
  const withoutPeople = redactEmails(withoutSecrets)
    .replace(HOME_IN_FILE_URL, '$1[user]')
    .replace(POSIX_HOME, '$1[user]')
    .replace(WINDOWS_HOME, '$1[user]');
  return redactIdentifiers(withoutPeople, parseEndpointHosts(customEndpoints));
}

function textOf(value: unknown): string {
  try {
    return String(value ?? '');
  } catch {
    return Object.prototype.toString.call(value);
  }
}
