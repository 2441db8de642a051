import { codeRunnerRequests } from '@corvane/bridge/code-runner/requests.ts';
import type { RequestRegistry } from '@corvane/shell';
import type { BackgroundWork, SignedIn } from '../../connections/index.ts';
import { registerHandler } from '../../requests/bridge.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { answerCliCommandRequest, type CliServices } from './executeCliCommandRequest.ts';
import { RunsUnderWay } from './runsUnderWay.ts';

export interface CodeRunnerServices extends CliServices {
  identity: SignedIn['identity'];
  work: Pick<BackgroundWork, 'register'>;
}

/** Answers the requests that run the user's AWS CLI commands. */
export function registerCodeRunner(registry: RequestRegistry, services: CodeRunnerServices): void {
  const runs = new RunsUnderWay(() => services.identity.currentOwner());
  services.work.register(runs);
  registerHandler(
    registry,
    codeRunnerRequests.executeCLICommand,
  )((input) => runs.run((handle) => answerCliCommandRequest(services, isRecord(input) ? input : {}, handle)));
}
