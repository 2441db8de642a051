import { join } from 'node:path';
import { codeRunnerRequests } from '@corvane/bridge/code-runner/requests.ts';
import { registerCodeRunner } from '../../packages/main/code-runner/requests/registerCodeRunner.ts';
import type { DeveloperExecutionReviewRequest } from '../../packages/main/code-runner/review/executionReview.ts';
import { cliEnvironment } from '../../packages/main/sign-in/index.ts';
import { clientOf } from '../../packages/main/testing/testClient.ts';
import { TestSession } from '../../packages/main/testing/testSession.ts';
import { storesIn } from '../../packages/main/testing/testStores.ts';
import { createWorkbench } from '../../packages/main/workbench/index.ts';
import type { ServerAddress } from '../aws/environment.ts';
import { keepCliLogin, standInResources } from './awsCliStandIn/index.ts';
import { pythonWithBoto3 } from './pythonWithBoto3.ts';
import { temporaryFolder } from './temporaryFolder.ts';

const awsCli = join(standInResources, 'aws-cli', 'dist', 'aws');

export interface TestDecision {
  /** What the user answers to each review: yes unless given. */
  decide?: (signal: AbortSignal) => boolean | Promise<boolean>;
  /** The compatible server that the user is signed in to, in place of AWS. */
  endpoint?: string;
}

/** A signed-in user who runs code and AWS CLI commands. */
export class TestCodeRunner extends TestSession {
  /**
   * Goes through the registry that the parent constructor has set up, as field initializers run
   * after `super()`.
   */
  readonly api = clientOf(this.registry, codeRunnerRequests);
  readonly reviewed: DeveloperExecutionReviewRequest[] = [];
  readonly workbench = createWorkbench(storesIn(temporaryFolder()), () => 'work');

  /**
   * Only the credentials of the address are taken. To use a compatible server, pass its endpoint
   * in the second argument.
   */
  constructor({ credentials }: ServerAddress, { decide = () => true, endpoint }: TestDecision = {}) {
    super(credentials, endpoint);
    const login = temporaryFolder();
    keepCliLogin(login, { ...credentials, arn: 'arn:aws:iam::123456789012:user/ada', expiresAt: '' });
    // The spread copies the instance's own fields, such as the workbench, which are in place by
    // now. Methods on the prototype would not be copied.
    registerCodeRunner(this.registry, {
      ...this,
      cliLogins: {
        createCliCredentialProvider: () => async () => credentials,
        getIsolatedAwsPaths: () => ({
          configPath: join(login, 'config'),
          credentialsPath: join(login, 'credentials'),
        }),
      },
      cliEnvironment,
      python: pythonWithBoto3(),
      awsCli: { resolveAwsCli: async () => ({ path: awsCli, version: '2.32.6' }) },
      reviews: {
        confirmDeveloperExecution: async (request, signal) => {
          // Noted before the decision, so refused requests are listed too.
          this.reviewed.push(request);
          return decide(signal);
        },
      },
    });
  }

  /** Runs AWS CLI commands. */
  run = (...command: string[]) => this.api.executeCLICommand({ command: command.join('\n') });
  /**
   * Leaves out the id and the time, which vary between runs, so that entries can be compared
   * whole.
   */
  audit = () => this.workbench.audit.list().map(({ id, timestamp, ...entry }) => entry);
}
