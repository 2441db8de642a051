/*
 * Finds the editor language for a file by the ending of its path.
 */
import { typescriptLanguage } from '@codemirror/lang-javascript';
import { pythonLanguage } from '@codemirror/lang-python';
import { StreamLanguage } from '@codemirror/language';
import { yaml } from '@codemirror/legacy-modes/mode/yaml';

const yamlLanguage = StreamLanguage.define(yaml);
const languages = {
  ts: typescriptLanguage,
  tsx: typescriptLanguage,
  js: typescriptLanguage,
  jsx: typescriptLanguage,
  mjs: typescriptLanguage,
  py: pythonLanguage,
  json: 'json',
  yml: yamlLanguage,
  yaml: yamlLanguage,
} as const;

/** The language in whose colours a file is shown; nothing for plain text. */
export function codeLanguageForFile(path: string) {
  // "src/app.test.ts" gives "ts". Without a dot, lastIndexOf is -1 and the whole path is looked
  // up: "Makefile" is no key, so it stays plain text.
  const ending = path.slice(path.lastIndexOf('.') + 1);
  // An ending such as "constructor" must not find what every object inherits.
  return Object.hasOwn(languages, ending) ? languages[ending as keyof typeof languages] : undefined;
}
