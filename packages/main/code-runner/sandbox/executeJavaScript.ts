import { readFile } from 'node:fs/promises';
import type { ExecutionResult } from '@corvane/bridge/code-runner/executionResult.ts';
import type { TimedExecution } from '../execution.ts';
import { OutputRedaction } from '../outputRedaction.ts';
import { type FinishedProgram, startProgram } from '../programs/runningProgram.ts';
import { RunFolder } from '../runFolder.ts';
import { joinOutput, NO_OUTPUT, RunOutput } from '../runOutput.ts';
import { summarizeScratchDir } from '../summarizeScratchDir.ts';
import { findBubblewrap } from './bubblewrap.ts';
import { exitCodes, type SandboxJob } from './inside/job.ts';
import { sandboxProgram } from './sandboxProgram.ts';

export interface Script extends TimedExecution {
  /** Whether it writes into `exports`, as what was made from TypeScript does. */
  hasExports?: boolean;
}

/** Runs a script in a process of its own, which has its keys and its folder and reaches nothing else but networks. */
export async function executeJavaScript(
  script: Script,
  findWall: () => Promise<string | undefined> = findBubblewrap,
): Promise<ExecutionResult> {
  const { credentials, timeout, network, signal } = script;
  const start = Date.now();
  await using folder = await RunFolder.create('mirelo-sandbox-');
  await folder.addSample();
  const redaction = new OutputRedaction(credentials);
  const printed = new RunOutput(redaction, 'stdout');
  const ending = await startProgram({
    ...sandboxProgram(folder.path, await findWall()),
    env: {
      ...addressesOf(network),
      AWS_REGION: credentials.region,
      AWS_DEFAULT_REGION: credentials.region,
      TZ: new Intl.DateTimeFormat().resolvedOptions().timeZone,
    },
    ownFolder: folder.path,
    isWatched: true,
    // It keeps to its time itself, unless it is too busy for that.
    timeLimit: 2 * timeout + timeToStart,
    signal,
    input: JSON.stringify(await jobFor(script, folder.path)),
    onOutput: printed.add,
  }).finished;

  const { stdout, stderr } = printed.end();
  const isScript = ending.code !== exitCodes.invalid;
  const error = isScript ? whyUnfinished(ending, script) : stderr.trimEnd();
  const listing = redaction.sanitizeOutput((await summarizeScratchDir(folder.path)) ?? '');
  const output = joinOutput({ stdout, stderr: isScript ? stderr : '' }, listing);
  const executionTime = Date.now() - start;
  if (error === undefined) return { success: stderr === '', output: output || NO_OUTPUT, executionTime };
  console.error('[executeJavaScript] Error:', error);
  return { success: false, ...(output && { output }), error, executionTime };
}

/** For the process, in milliseconds, until the script runs. */
const timeToStart = 20_000;

/** What the AWS SDK itself reads from its environment. */
function addressesOf(network: Script['network']): NodeJS.ProcessEnv {
  return Object.fromEntries(Object.entries(network).filter(([name]) => /^AWS_(ENDPOINT|USE)_/.test(name)));
}

async function jobFor(script: Script, scratchDir: string): Promise<SandboxJob> {
  const { code, hasExports = false, credentials, timeout, network } = script;
  const { AWS_CA_BUNDLE, HTTPS_PROXY, HTTP_PROXY, NO_PROXY } = network;
  return {
    code,
    hasExports,
    credentials,
    timeout,
    scratchDir,
    ...((HTTPS_PROXY || HTTP_PROXY) && { proxyEnv: { HTTPS_PROXY, HTTP_PROXY, NO_PROXY } }),
    ...(AWS_CA_BUNDLE && { certificates: await readFile(AWS_CA_BUNDLE, 'utf8') }),
  };
}

/** Undefined when the script ran to its end. */
function whyUnfinished(
  { outcome, code, signal: endedBy }: FinishedProgram,
  { timeout, signal }: Script,
): string | undefined {
  if (outcome === 'succeeded') return undefined;
  if (outcome === 'stopped') return (signal.reason as Error).message;
  if (code === exitCodes.busyTooLong) return `Script execution timed out after ${timeout}ms`;
  if (code === exitCodes.waitedTooLong || outcome === 'timed-out')
    return `Async execution timed out after ${timeout}ms`;
  return `Execution ended unexpectedly (${endedBy ?? code})`;
}
