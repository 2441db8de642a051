export { AwsCli } from './awsCli.ts';
export { fixPath } from './fixPath.ts';
export type { RunKeys } from './keyForms.ts';
export { OutputRedaction, type RedactedStream } from './outputRedaction.ts';
export { getPythonPath } from './pythonPath.ts';
export { registerCodeRunner } from './requests/registerCodeRunner.ts';
export { ExecutionReviews } from './review/executionReviews.ts';
export { type FinishedProgram, type RunningProgram, startProgram } from './runningProgram.ts';
export { SAMPLE_FILE, summarizeScratchDir } from './summarizeScratchDir.ts';
