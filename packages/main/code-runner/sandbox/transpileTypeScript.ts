import { withinTime } from '../../async/withinTime.ts';

/** What has become of TypeScript: a script, or what is wrong with its syntax. */
export type Transpiled = { code: string } | { error: string };

/**
 * Makes a script of TypeScript, or of JavaScript that has imports, by its syntax alone, without a look at the types.
 */
export function transpileTypeScript(source: string, fileName: string): Promise<Transpiled> {
  // If its compiler crashes, nobody says so.
  return withinTime(transpile(source, fileName), 30_000, 'The TypeScript compiler did not answer');
}

async function transpile(source: string, fileName: string): Promise<Transpiled> {
  // It takes long to load, and few need it.
  const typescript = await import('typescript/async');
  const { API, DiagnosticCategory, flattenDiagnosticMessage, ModuleKind, ScriptTarget } = typescript;
  await using compiler = new API();
  const { outputText, diagnostics = [] } = await compiler.transpileModule(source, {
    fileName,
    reportDiagnostics: true,
    compilerOptions: { target: ScriptTarget.ES2020, module: ModuleKind.CommonJS, esModuleInterop: true },
  });
  const errors = diagnostics.filter(({ category }) => category === DiagnosticCategory.Error);
  if (errors.length === 0) return { code: outputText };
  return { error: errors.map((error) => flattenDiagnosticMessage(error, '\n')).join('\n') };
}
