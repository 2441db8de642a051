import type { CodeReply, CodeRequest } from '@corvane/bridge/code-runner/requests.ts';
import { createRunsStore, type RunRecord } from '../runs/createRunsStore.ts';

/** A program that was run, and what came of it. */
export type CodeRunRecord = RunRecord<CodeRequest, CodeReply>;

/** The programs that the code generator has run for the active connection. */
export const codeRunsStore = createRunsStore(
  (request: CodeRequest): Promise<CodeReply> => api.executeCode(request),
  'Failed to execute code',
);
