import { goLanguage } from '@codemirror/lang-go';
import { javaLanguage } from '@codemirror/lang-java';
import { javascriptLanguage, typescriptLanguage } from '@codemirror/lang-javascript';
import { pythonLanguage } from '@codemirror/lang-python';
import { rustLanguage } from '@codemirror/lang-rust';
import { type Language, StreamLanguage } from '@codemirror/language';
import { csharp } from '@codemirror/legacy-modes/mode/clike';
import type { SnippetLanguage } from '../../text/quoteLiteral.ts';

/** In the order in which they are offered. */
export const snippetLanguageLabels: Record<SnippetLanguage, string> = {
  typescript: 'TypeScript',
  javascript: 'JavaScript',
  python: 'Python',
  go: 'Go',
  java: 'Java',
  rust: 'Rust',
  csharp: 'C#',
};

/** What a terminal would be told to run a program. */
export const runnerPromptLabels: Record<SnippetLanguage, string> = {
  typescript: 'node (TypeScript)',
  javascript: 'node script.js',
  python: 'python3 script.py',
  go: 'go run .',
  java: 'mvn package && java',
  rust: 'cargo run',
  csharp: 'dotnet run',
};

/** By these the editor knows what to colour. */
export const snippetGrammars: Record<SnippetLanguage, Language> = {
  typescript: typescriptLanguage,
  javascript: javascriptLanguage,
  python: pythonLanguage,
  go: goLanguage,
  java: javaLanguage,
  rust: rustLanguage,
  csharp: StreamLanguage.define(csharp),
};
