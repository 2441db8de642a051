import { bucketCostRequests } from '@corvane/bridge/cost/bucketCost.ts';
import { multipartWasteRequests } from '@corvane/bridge/cost/multipartWaste.ts';
import { clientOf } from '../testing/testClient.ts';
import { TestSession } from '../testing/testSession.ts';
import { registerCosts } from './registerCosts.ts';

/** For tests: what the window has for the costs of storage, over a session. */
export class TestCosts extends TestSession {
  readonly api = clientOf(this.registry, { ...bucketCostRequests, ...multipartWasteRequests });

  constructor(...signIn: ConstructorParameters<typeof TestSession>) {
    super(...signIn);
    registerCosts(this.registry, this);
  }
}
