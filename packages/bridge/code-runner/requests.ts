import { request } from '../declare.ts';
import type { ExecutionResult } from './executionResult.ts';

export const executionLanguages = [
  'javascript',
  'typescript',
  'python',
  'go',
  'java',
  'rust',
  'csharp',
] as const;

export interface CodeRequest {
  code: string;
  language: (typeof executionLanguages)[number];
  /** In milliseconds; 30 seconds unless given, and 10 minutes at most. */
  timeout?: number | undefined;
}

/** Why nothing has run, where the window can do something about it. */
export type RunRefusal = 'USER_CANCELED' | 'IDENTITY_PREFLIGHT_FAILED' | 'READ_ONLY_PROFILE';

/** A long output crosses in pieces, so that the window does not stand still meanwhile. */
interface LongOutput {
  /** All that was printed, in place of `output`. */
  longOutput?: Blob | undefined;
}

export type CodeReply = ExecutionResult & LongOutput & { code?: RunRefusal | undefined };

export interface CliCommandRequest {
  /** One AWS CLI command a line. */
  command: string;
  /** For a session without a Region of its own. */
  region?: string | undefined;
}

export interface CliCommandResult extends LongOutput {
  /** Whether every command has succeeded. */
  success: boolean;
  output?: string | undefined;
  error?: string | undefined;
  exitCode?: number | undefined;
  code?: RunRefusal | undefined;
}

/** Code and commands that the user runs on this computer. */
export const codeRunnerRequests = {
  executeCode: request<CodeRequest, CodeReply>('executeCode', 'changes'),
  /** The handler asks the guard about each command that changes something. */
  executeCLICommand: request<CliCommandRequest, CliCommandResult>('executeCLICommand', 'checked'),
};
