import { permissionRequests } from '@corvane/bridge/permissions/requests.ts';
import { clientOf } from '../testing/testClient.ts';
import { TestSession } from '../testing/testSession.ts';
import { registerPermissions } from './registerPermissions.ts';

/** For tests: what the window has for the rights of buckets, over a session. */
export class TestPermissions extends TestSession {
  readonly api = clientOf(this.registry, permissionRequests);

  constructor(...signIn: ConstructorParameters<typeof TestSession>) {
    super(...signIn);
    registerPermissions(this.registry, this);
  }
}
