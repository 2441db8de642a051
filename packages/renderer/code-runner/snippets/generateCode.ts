import type { SnippetLanguage } from '../../text/quoteLiteral.ts';
import { codeTemplates } from './codeTemplates.ts';
import type { SnippetParams } from './snippetParams.ts';
import { buildToolchainSnippet, isToolchainLanguage } from './toolchains/buildToolchainSnippet.ts';

/** A whole program that does one operation. Not every script language has all of them: it throws for the others. */
export function generateCode(operation: string, language: SnippetLanguage, params: SnippetParams): string {
  if (isToolchainLanguage(language)) return buildToolchainSnippet(operation, language, params);
  const entry = codeTemplates.find((each) => each.operation === operation && each.language === language);
  if (!entry) throw new Error(`No template found for operation: ${operation}, language: ${language}`);
  return entry.template(params);
}
