import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { CodeDiagnostic } from '@corvane/bridge/code-runner/codeDiagnostic.ts';
import { isPythonRuntime } from '@corvane/bridge/lambda/runtimes.ts';
import { RunFolder } from '../../code-runner/index.ts';
import { runTool } from './runTool.ts';
import { transpileHandlerSource } from './transpileHandler.ts';

const exportedHandler = [
  /\bexports\.handler\s*=/,
  /\bmodule\.exports\s*=/,
  /\bexport\s+(const|let|var|function|async\s+function)\s+handler\b/,
  /\bexport\s*\{[^}]*\bhandler\b/,
];

/** Says what is wrong with the syntax of a handler, and runs none of it. */
export function checkHandlerSyntax(
  source: string,
  runtime: string,
  python: string,
): Promise<CodeDiagnostic[]> {
  return isPythonRuntime(runtime) ? checkPythonHandlerSyntax(source, python) : checkNodeHandlerSyntax(source);
}

/** Says what is wrong with the syntax of a handler in JavaScript or TypeScript, and runs none of it. */
export async function checkNodeHandlerSyntax(source: string): Promise<CodeDiagnostic[]> {
  const { diagnostics } = await transpileHandlerSource(source);
  if (exportedHandler.some((form) => form.test(source))) return diagnostics;
  const message = 'No exported `handler` found. Lambda will call index.handler.';
  return [...diagnostics, { line: 1, column: 1, message, severity: 'warning' }];
}

/** The same for Python. Fails when there is none to read it. */
export async function checkPythonHandlerSyntax(source: string, python: string): Promise<CodeDiagnostic[]> {
  await using folder = await RunFolder.create('mirelo-lambda-check-');
  const handler = join(folder.path, 'handler.py');
  await writeFile(handler, source);
  const { code, stdout, stderr } = await runTool({
    program: python,
    args: [join(import.meta.dirname, 'check_handler.py'), handler],
    env: { PYTHONDONTWRITEBYTECODE: '1' },
    timeLimit: 15_000,
    folder: folder.path,
  });
  if (code !== 0) throw new Error(stderr.trim() || 'Python syntax check failed');
  return JSON.parse(stdout.trim() || '[]');
}
