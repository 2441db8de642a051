/*
 * Gives tests a session in which the cost requests can be called directly. The constructor hands
 * the session's registry to registerCosts, and the clients in api are built on that same registry.
 */
import { bucketCostRequests } from '@corvane/bridge/cost/bucketCost.ts';
import { bucketMetricsRequests } from '@corvane/bridge/cost/bucketMetrics.ts';
import { costExplorerRequests } from '@corvane/bridge/cost/costExplorer.ts';
import { multipartWasteRequests } from '@corvane/bridge/cost/multipartWaste.ts';
import { storageClassRequests } from '@corvane/bridge/cost/storageClass.ts';
import { clientOf } from '../testing/testClient.ts';
import { TestSession } from '../testing/testSession.ts';
import { registerCosts } from './registerCosts.ts';

/** For tests: what the window has for the costs of storage, over a session. */
export class TestCosts extends TestSession {
  /**
   * Built as soon as the base constructor returns and before registerCosts runs, so the registry
   * has to exist by then.
   */
  readonly api = {
    ...clientOf(this.registry, {
      ...bucketCostRequests,
      ...bucketMetricsRequests,
      ...multipartWasteRequests,
      ...storageClassRequests,
    }),
    costExplorer: clientOf(this.registry, costExplorerRequests),
  };

  constructor(...signIn: ConstructorParameters<typeof TestSession>) {
    super(...signIn);
    // The spread copies the fields as they are now, while the window is looked up at each call.
    registerCosts(this.registry, { ...this, getMainWindow: () => this.window });
  }
}
