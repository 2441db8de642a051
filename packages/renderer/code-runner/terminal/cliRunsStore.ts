import type { CliCommandResult } from '@corvane/bridge/code-runner/requests.ts';
import { credentialsStore } from '../../connections/index.ts';
import { createRunsStore, type RunRecord } from '../runs/createRunsStore.ts';

/** A command that was run, and what came of it. */
export type CliRunRecord = RunRecord<string, CliCommandResult>;

/** What the AWS CLI terminal has run for the active connection. */
export const cliRunsStore = createRunsStore(
  (command: string) => api.executeCLICommand({ command, region: credentialsStore.getState().region }),
  'Failed to execute command',
);
