/*
 * Connects the two code runner requests to the functions that answer them. Each request passes
 * through the same `RunsUnderWay`, which hands it a signal and notes its approval, and its reply
 * then goes through `inPieces`.
 */
import {
  type CliCommandResult,
  type CodeReply,
  codeRunnerRequests,
} from '@corvane/bridge/code-runner/requests.ts';
import type { RequestRegistry } from '@corvane/shell';
import type { BackgroundWork, SignedIn } from '../../connections/index.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { answerCliCommandRequest, type CliServices } from './executeCliCommandRequest.ts';
import { answerCodeRequest, type CodeServices } from './executeCodeRequest.ts';
import { RunsUnderWay } from './runsUnderWay.ts';

type CodeRunnerServices = CodeServices &
  CliServices & {
    identity: SignedIn['identity'];
    work: Pick<BackgroundWork, 'register'>;
  };

/** Answers the requests that run the user's code and AWS CLI commands. */
export function registerCodeRunner(registry: RequestRegistry, services: CodeRunnerServices): void {
  // Both handlers must share this one object: it is also what is registered as background work,
  // and it can only report runs that were begun through it.
  const runs = new RunsUnderWay(services.identity);
  services.work.register(runs);
  registerHandlers(
    registry,
    codeRunnerRequests,
  )({
    // Input that is no record becomes an empty request, which the usual checks then refuse with
    // their own message.
    executeCode: async (input) =>
      inPieces(await runs.run((handle) => answerCodeRequest(services, isRecord(input) ? input : {}, handle))),
    executeCLICommand: async (input) =>
      inPieces(
        await runs.run((handle) => answerCliCommandRequest(services, isRecord(input) ? input : {}, handle)),
      ),
  });
}

/** So many characters cross at once without anybody noticing. */
const SHORT_OUTPUT = 100_000;

/**
 * Output of 100,000 characters stays a string. From 100,001 on it moves to `longOutput` and
 * `output` is undefined, so a reader has to look at both.
 */
function inPieces<Reply extends CodeReply | CliCommandResult>(reply: Reply): Reply {
  const { output = '' } = reply;
  if (output.length <= SHORT_OUTPUT) return reply;
  return { ...reply, output: undefined, longOutput: new Blob([output]) };
}
