/*
 * Registers the Lambda request handlers in a test session, with a temporary workbench and a Python
 * found for the tests. Requests made through `api` reach those handlers by the shared registry.
 */
import { lambdaRequests } from '@corvane/bridge/lambda/requests.ts';
import { registerLambda } from '../../packages/main/lambda/registerLambda.ts';
import { clientOf } from '../../packages/main/testing/testClient.ts';
import { TestSession } from '../../packages/main/testing/testSession.ts';
import { storesIn } from '../../packages/main/testing/testStores.ts';
import { createWorkbench } from '../../packages/main/workbench/index.ts';
import { pythonWithBoto3 } from './pythonWithBoto3.ts';
import { temporaryFolder } from './temporaryFolder.ts';

/** A signed-in user who builds functions. */
export class TestLambda extends TestSession {
  readonly api = clientOf(this.registry, lambdaRequests, this.window.page);

  readonly workbench = createWorkbench(storesIn(temporaryFolder()), () => 'work');

  /**
   * Takes the same arguments as the parent. Registration comes after `super()` because it spreads
   * the fields set by then.
   */
  constructor(...signIn: ConstructorParameters<typeof TestSession>) {
    super(...signIn);
    registerLambda(this.registry, {
      ...this,
      getMainWindow: () => this.window,
      pythonPath: pythonWithBoto3(),
    });
  }
}
