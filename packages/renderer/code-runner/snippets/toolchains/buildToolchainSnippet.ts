/*
 * Picks the builder for a compiled language from one table, whose keys also decide which languages
 * pass the type guard.
 */
import type { SnippetLanguage } from '../../../text/quoteLiteral.ts';
import type { SnippetParams } from '../snippetParams.ts';
import { buildCSharpSnippet } from './buildCSharpSnippet.ts';
import { buildGoSnippet } from './buildGoSnippet.ts';
import { buildJavaSnippet } from './buildJavaSnippet.ts';
import { buildRustSnippet } from './buildRustSnippet.ts';

const builders = {
  go: buildGoSnippet,
  java: buildJavaSnippet,
  rust: buildRustSnippet,
  csharp: buildCSharpSnippet,
};

export function isToolchainLanguage(language: SnippetLanguage): language is keyof typeof builders {
  // Looks at own keys only, so an inherited name such as `toString` does not pass for a language.
  return Object.hasOwn(builders, language);
}

/** A whole program in a language that is compiled. */
export function buildToolchainSnippet(
  operation: string,
  language: keyof typeof builders,
  params: SnippetParams,
): string {
  return builders[language](operation, params);
}
