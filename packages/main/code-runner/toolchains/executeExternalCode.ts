/*
 * Turns a source text into an execution plan, writes the plan's files into a fresh folder and
 * carries out the build and run steps there, one after the other. Both steps share one deadline
 * and one redaction, and the run step starts only once the build has succeeded. A failed step
 * comes back as an unsuccessful result with a sentence for the user, while an error in preparing
 * the folder rejects the promise.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { ExecutionResult } from '@corvane/bridge/code-runner/executionResult.ts';
import type { TimedExecution } from '../execution.ts';
import { OutputRedaction } from '../outputRedaction.ts';
import { RunFolder } from '../runFolder.ts';
import { NO_OUTPUT } from '../runOutput.ts';
import { type ExecutionPlan, executionPlans } from './executionPlan.ts';
import { trustCertificates } from './javaTrustStore.ts';
import { type FinishedStep, runStep } from './runStep.ts';
import { buildEnvironment, runEnvironment } from './stepEnvironment.ts';

/** Builds a program in a folder of its own, without any keys, and runs it with those of the run. */
export async function executeExternalCode(execution: TimedExecution): Promise<ExecutionResult> {
  const start = Date.now();
  const { code, language, timeout, network } = execution;
  const plan = executionPlans[language]!(code);
  // Disposed however the function is left, by a return or by an error, so the steps have to be
  // awaited before the return.
  await using folder = await RunFolder.create(`mirelo-${language}-`);
  await folder.addSample();
  for (const [name, content] of Object.entries(plan.files)) {
    const path = join(folder.path, name);
    await mkdir(dirname(path), { recursive: true });
    await writeFile(path, content, { mode: 0o600 });
  }
  // Java takes whatever follows the class name as the program's own arguments, so the options go
  // in front. The plan was made for this call alone, so changing its arguments affects no other
  // run.
  if (language === 'java' && network.AWS_CA_BUNDLE)
    plan.run.args.unshift(...(await trustCertificates(network.AWS_CA_BUNDLE, folder.path)));
  const result = await runSteps(plan, execution, folder.path, start + timeout);
  return { ...result, executionTime: Date.now() - start };
}

async function runSteps(
  { label, build, run }: ExecutionPlan,
  execution: TimedExecution,
  folder: string,
  deadline: number,
): Promise<ExecutionResult> {
  const redaction = new OutputRedaction(execution.credentials, { exact: true });
  let output = '';
  for (const step of [build, run]) {
    // Counted from before the files were written: with a timeout of 30,000 ms, 500 for the files
    // and 12,000 for the build leave 17,500 for the run.
    const timeLimit = deadline - Date.now();
    if (timeLimit <= 0) return { success: false, error: `${label} execution timed out` };
    const environment = step === run ? runEnvironment : buildEnvironment;
    const finished = await runStep(step, redaction, {
      env: environment(execution, folder),
      ownFolder: folder,
      timeLimit,
      signal: execution.signal,
    });
    if (finished.outcome === 'stopped')
      return { success: false, error: (execution.signal.reason as Error).message };
    if (finished.outcome !== 'succeeded') return { success: false, error: explainFailure(finished, label) };
    // Overwritten by the next step, so a successful result shows what the program printed and not
    // what the build did.
    output = finished.output.trim();
  }
  return { success: true, output: output || NO_OUTPUT };
}

function explainFailure({ outcome, code, output }: FinishedStep, label: string): string {
  if (outcome === 'timed-out')
    return `${label} execution timed out. The first run may need extra time to restore AWS SDK packages.`;
  // Compiler errors reach the user this way, as the output of the failed build. The exit code
  // stands in only when nothing was printed.
  if (outcome !== 'not-started') return output || `${label} exited with code ${code}`;
  if (code === 'ENOENT') return `${label} was not found. Install it and reopen Corvane.`;
  if (code === 'EPERM') return 'External execution plan contains an unapproved command';
  return `${label} could not be started (${code})`;
}
