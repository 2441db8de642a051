import {
  type PrivateIndexPlanSummary,
  privateSearchProgress,
  privateSearchRequests,
} from '@corvane/bridge/local-index/privateSearch.ts';
import { clientOf } from '../../testing/testClient.ts';
import { TestSession } from '../../testing/testSession.ts';
import { storesIn, type TestKeyring } from '../../testing/testStores.ts';
import { registerPrivateSearchIPCHandlers } from './registerPrivateSearch.ts';

/** For tests: what the window has for the private search, over a session and a folder. */
export class TestPrivateSearch extends TestSession {
  readonly api = clientOf(this.registry, privateSearchRequests);

  constructor(
    userDataFolder: string,
    secureStorage: TestKeyring,
    ...signIn: ConstructorParameters<typeof TestSession>
  ) {
    super(...signIn);
    registerPrivateSearchIPCHandlers({
      ...this,
      shell: { ...storesIn(userDataFolder), requests: this.registry, secureStorage, userDataFolder },
      getMainWindow: () => this.window,
    });
  }

  async plan(bucket: string, prefix = ''): Promise<PrivateIndexPlanSummary> {
    const planned = await this.api.privateSearchPlan({ region: 'us-east-1', bucket, prefix });
    if (!planned.success) throw new Error(planned.error);
    return planned.plan;
  }

  /** Plans and builds, as the user does. */
  async index(bucket: string, prefix?: string) {
    const plan = await this.plan(bucket, prefix);
    return { plan, built: await this.api.privateSearchBuild({ planId: plan.id, confirm: true }) };
  }

  /** The keys of the texts that have all words of a query. */
  async find(query: string): Promise<string[]> {
    const found = await this.api.privateSearchSearch({ query });
    if (!found.success) throw new Error(found.error);
    return found.results.map(({ key }) => key).sort();
  }

  /** Everything that was told of the builds so far. */
  get progress(): unknown[] {
    return this.events
      .filter(([channel]) => channel === privateSearchProgress.channel)
      .map(([, news]) => news);
  }
}
