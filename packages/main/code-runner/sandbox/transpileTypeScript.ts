import type { CodeDiagnostic } from '@corvane/bridge/code-runner/codeDiagnostic.ts';
import { withinTime } from '../../async/withinTime.ts';

/** What has become of TypeScript, and what its syntax gives to say. With errors, the script will not run. */
export interface Transpiled {
  code: string;
  diagnostics: CodeDiagnostic[];
}

/**
 * Makes a script of TypeScript, or of JavaScript that has imports, by its syntax alone, without a look at the types.
 */
export function transpileTypeScript(
  source: string,
  fileName: string,
  target: 'ES2020' | 'ES2022' = 'ES2020',
): Promise<Transpiled> {
  // If its compiler crashes, nobody says so.
  return withinTime(transpile(source, fileName, target), 30_000, 'The TypeScript compiler did not answer');
}

async function transpile(source: string, fileName: string, target: 'ES2020' | 'ES2022'): Promise<Transpiled> {
  // It takes long to load, and few need it.
  const typescript = await import('typescript/async');
  const { API, DiagnosticCategory, flattenDiagnosticMessage, ModuleKind, ScriptTarget } = typescript;
  await using compiler = new API();
  const { outputText, diagnostics = [] } = await compiler.transpileModule(source, {
    fileName,
    reportDiagnostics: true,
    compilerOptions: { target: ScriptTarget[target], module: ModuleKind.CommonJS, esModuleInterop: true },
  });
  return {
    code: outputText,
    diagnostics: diagnostics.map((diagnostic) => {
      const { line, character } = diagnostic.startPosition ?? { line: 0, character: 0 };
      return {
        line: line + 1,
        column: character + 1,
        message: flattenDiagnosticMessage(diagnostic, '\n'),
        severity: diagnostic.category === DiagnosticCategory.Error ? 'error' : 'warning',
      };
    }),
  };
}
