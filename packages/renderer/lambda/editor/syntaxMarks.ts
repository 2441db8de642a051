import { type Diagnostic, linter, lintGutter } from '@codemirror/lint';
import type { CodeDiagnostic } from '@corvane/bridge/code-runner/codeDiagnostic.ts';

interface Lines {
  lines: number;
  line(number: number): { from: number; to: number };
}

/** The place of a fault in the text: from its column to the end of its line, also where the text is shorter by now. */
export function markOf(lines: Lines, { line, column, severity, message }: CodeDiagnostic): Diagnostic {
  const { from, to } = lines.line(Math.min(Math.max(1, line), lines.lines));
  return { from: Math.min(from + Math.max(0, column - 1), to), to, severity, message };
}

/** Underlines what is wrong with a handler, some time after the last key. The main process reads the text, and never runs it. */
export function syntaxMarks(runtime: string) {
  const check = async (code: string) => {
    if (!code.trim()) return [];
    // Without an answer there are no marks. The next key asks again.
    const answer = await api.lambdaBuilderCheckCode({ runtime, code }).catch(() => undefined);
    return answer?.success ? answer.diagnostics : [];
  };
  return [
    lintGutter(),
    linter(async ({ state: { doc } }) => (await check(doc.toString())).map((fault) => markOf(doc, fault)), {
      delay: 600,
    }),
  ];
}
