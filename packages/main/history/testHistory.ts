import { historyRequests } from '@corvane/bridge/history/requests.ts';
import { clientOf } from '../testing/testClient.ts';
import { TestSession } from '../testing/testSession.ts';
import { registerHistory } from './registerHistory.ts';

/** For tests: what the window has for the history of buckets, over a session. */
export class TestHistory extends TestSession {
  readonly api = clientOf(this.registry, historyRequests, this.window.page);

  constructor(...signIn: ConstructorParameters<typeof TestSession>) {
    super(...signIn);
    registerHistory(this.registry, this);
  }
}
