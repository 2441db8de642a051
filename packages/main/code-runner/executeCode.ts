import type { ExecutionResult } from '@corvane/bridge/code-runner/executionResult.ts';
import type { CodeExecution, TimedExecution } from './execution.ts';
import { OutputRedaction } from './outputRedaction.ts';
import { executePython } from './python/executePython.ts';
import { executeJavaScript } from './sandbox/executeJavaScript.ts';
import { transpileTypeScript } from './sandbox/transpileTypeScript.ts';
import { executeExternalCode } from './toolchains/executeExternalCode.ts';

/** In bytes. */
export const MAX_CODE_LENGTH = 1_048_576;
const DEFAULT_TIMEOUT_MS = 30_000;
/** So that large files are moved on slow connections, too. */
const MAX_TIMEOUT_MS = 600_000;

type Runner = (execution: TimedExecution, python: string) => Promise<ExecutionResult>;

const runners: Record<string, Runner> = {
  javascript: (execution) =>
    hasImports(execution.code) ? runTranspiled(execution, 'script.js') : executeJavaScript(execution),
  typescript: (execution) => runTranspiled(execution, 'script.ts'),
  python: executePython,
  go: executeExternalCode,
  java: executeExternalCode,
  rust: executeExternalCode,
  csharp: executeExternalCode,
};

async function runTranspiled(execution: TimedExecution, fileName: string): Promise<ExecutionResult> {
  const { code, diagnostics } = await transpileTypeScript(execution.code, fileName);
  const errors = diagnostics.filter(({ severity }) => severity === 'error');
  if (errors.length > 0) return { success: false, error: errors.map(({ message }) => message).join('\n') };
  return executeJavaScript({ ...execution, code, hasExports: true });
}

/** Whether it begins as a module does. Others run sooner, as they need no compiler. */
function hasImports(code: string): boolean {
  return /^\s*(import\b(?!\s*[.(])|export\b)/m.test(code);
}

/** How long a run may take, in milliseconds. */
export function timeLimitOf({ timeout }: Pick<CodeExecution, 'timeout'>): number {
  return Math.min(timeout || DEFAULT_TIMEOUT_MS, MAX_TIMEOUT_MS);
}

/** Runs code that the user has approved, in any of the languages, with the Python named. Never rejects. */
export async function executeCode(execution: CodeExecution, python: string): Promise<ExecutionResult> {
  const { code, language, credentials } = execution;
  const refuse = (error: string): ExecutionResult => ({ success: false, error });
  if (!code.trim()) return refuse('No code provided for execution');
  const size = Buffer.byteLength(code);
  if (size > MAX_CODE_LENGTH) {
    return refuse(`Code exceeds maximum allowed length of ${MAX_CODE_LENGTH} bytes (${size} bytes provided)`);
  }
  if (!credentials) return refuse('AWS credentials are required for code execution');
  const run = Object.hasOwn(runners, language) ? runners[language] : undefined;
  if (!run) return refuse(`Unsupported language: ${language}`);

  console.log(`[executeCode] Starting execution for ${language}`);
  const timeout = timeLimitOf(execution);
  try {
    return await run({ ...execution, timeout }, python);
  } catch (error) {
    const message = new OutputRedaction(credentials).sanitizeOutput((error as Error).message);
    console.error('[executeCode] Unexpected error:', message);
    return refuse(`Unexpected error: ${message}`);
  }
}
