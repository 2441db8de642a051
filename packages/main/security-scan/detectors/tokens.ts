import type { Hit } from './detector.ts';
import { maskSecret } from './masking.ts';

/**
 * Finds e-mail addresses from their "@" on: a pattern that begins with the name would look through a long text again from each
 * of its characters.
 */
export function* findEmailAddresses(bytes: string): Iterable<Hit> {
  let end = 0;
  for (const { 0: domain, index } of bytes.matchAll(/@[A-Za-z0-9.-]+\.[A-Za-z]{2,}\b/g)) {
    const run = startOfRun(bytes, index, nameCharacters, end);
    const position = run + bytes.slice(run, index).search(/\w/);
    if (position < run) continue;
    end = index + domain.length;
    if (!/example\.com$/i.test(domain)) yield { position, evidence: `${bytes[position]}***${domain}` };
  }
}

/** Finds signed tokens of the web from their second part on, for the same reason. */
export function* findWebTokens(bytes: string): Iterable<Hit> {
  let end = 0;
  for (const { 0: second, 1: third = '', index } of bytes.matchAll(/\.eyJ[\w-]{5,}(?=\.([\w-]{4,}\w))/g)) {
    const run = startOfRun(bytes, index, tokenCharacters, end);
    const first = bytes.slice(run, index).search(/\beyJ[\w-]{5}/);
    if (first < 0) continue;
    end = index + second.length + 1 + third.length;
    yield { position: run + first, evidence: maskSecret(bytes.slice(run + first, end)) };
  }
}

const nameCharacters = charactersOf(/[\w.%+-]/);
const tokenCharacters = charactersOf(/[\w-]/);

function charactersOf(pattern: RegExp): boolean[] {
  return Array.from({ length: 256 }, (_, code) => pattern.test(String.fromCharCode(code)));
}

/** Where the characters of one kind begin that end before `end`; not before `earliest`. */
function startOfRun(bytes: string, end: number, characters: boolean[], earliest: number): number {
  let start = end;
  while (start > earliest && characters[bytes.charCodeAt(start - 1)]) start -= 1;
  return start;
}
