/*
 * Programs that run on this computer: the user's code and AWS CLI commands, and the tools that other features need.
 *
 * A request of the window goes through `requests`. `preflight` finds out as whom it would run and takes keys for this run alone,
 * `review` has the user decide, and only then `executeCode` or the AWS CLI begins. `sandbox` runs JavaScript and TypeScript,
 * `python` and `toolchains` the other languages; `aws-cli-script` reads scripts of commands. All of them start their programs with
 * `startProgram`, which leaves nothing running. `handlerNode` and `handlerPython` put the same walls around handlers of functions.
 */
export { AwsCli } from './awsCli.ts';
export { fixPath } from './fixPath.ts';
export type { RunKeys } from './keyForms.ts';
export { OutputRedaction, type RedactedStream } from './outputRedaction.ts';
export { installedCommand } from './programs/installedCommand.ts';
export {
  type FinishedProgram,
  type ProgramCall,
  type RunningProgram,
  startProgram,
} from './programs/runningProgram.ts';
export { whyNotStarted } from './programs/whyNotStarted.ts';
export { handlerPython } from './python/handlerPython.ts';
export { getPythonPath } from './pythonPath.ts';
export { registerCodeRunner } from './requests/registerCodeRunner.ts';
export { ExecutionReviews } from './review/executionReviews.ts';
export { RunFolder } from './runFolder.ts';
export { findBubblewrap, type SandboxedProgram } from './sandbox/bubblewrap.ts';
export { handlerNode } from './sandbox/sandboxProgram.ts';
export { type Transpiled, transpileTypeScript } from './sandbox/transpileTypeScript.ts';
export { SAMPLE_FILE, summarizeScratchDir } from './summarizeScratchDir.ts';
