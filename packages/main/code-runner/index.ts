export { AwsCli } from './awsCli.ts';
export { fixPath } from './fixPath.ts';
export { type FinishedProgram, type RunningProgram, startProgram } from './runningProgram.ts';
