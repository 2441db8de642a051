import { request } from '../declare.ts';

/** Code and commands that the user runs on this computer. */
export const codeRunnerRequests = {
  executeCode: request('executeCode', 'changes'),
  /** The handler asks the guard about each command that changes something. */
  executeCLICommand: request('executeCLICommand', 'checked'),
};
