import type { CodeRequest } from '@corvane/bridge/code-runner/requests.ts';

export type SnippetLanguage = CodeRequest['language'];

/**
 * Control characters, what ends a line in some languages, and marks that no editor shows. Some compilers refuse these, and a
 * person who reads the program could not tell what it does.
 */
const unseen = /[\p{Cc}\u061c\u200b\u200e\u200f\u2028-\u202e\u2060\u2066-\u2069\ufeff]/gu;
/** These are written in the same way everywhere. */
const common: Record<string, string> = { '\n': String.raw`\n`, '\r': String.raw`\r`, '\t': String.raw`\t` };

/** The text as one literal of the language, which keeps it together in a comment, too. */
export function quoteLiteral(text: string, language: SnippetLanguage): string {
  const quote = ['typescript', 'javascript', 'python'].includes(language) ? "'" : '"';
  const content = text
    .toWellFormed()
    .replaceAll('\\', '\\\\')
    .replaceAll(quote, `\\${quote}`)
    .replace(unseen, (character) => common[character] ?? escaped(character.charCodeAt(0), language));
  return quote + content + quote;
}

function escaped(code: number, language: SnippetLanguage): string {
  if (language === 'rust') return `\\u{${code.toString(16)}}`;
  // Java reads "\u000c" as if the character itself stood there.
  if (language === 'java' && code < 0x20) return `\\${code.toString(8).padStart(3, '0')}`;
  return `\\u${code.toString(16).padStart(4, '0')}`;
}
