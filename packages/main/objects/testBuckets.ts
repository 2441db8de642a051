/*
 * Lets tests call the bucket requests as the window would, without a window or real dialogs. The
 * constructor registers the handlers in the registry of the session, and the client sends its
 * calls through that same registry.
 */
import type { Client } from '@corvane/bridge/declare.ts';
import { allAccountsRequests } from '@corvane/bridge/objects/allAccounts.ts';
import { bucketSearchRequests } from '@corvane/bridge/objects/bucketSearch.ts';
import { createBucketRequests } from '@corvane/bridge/objects/createBucket.ts';
import { emptyBucketRequests } from '@corvane/bridge/objects/emptyBucket.ts';
import { clientOf } from '../testing/testClient.ts';
import { TestSession } from '../testing/testSession.ts';
import type { BucketServices } from './bucketServices.ts';
import { registerBuckets } from './registerBuckets.ts';

const requests = {
  ...createBucketRequests,
  ...emptyBucketRequests,
  ...allAccountsRequests,
  ...bucketSearchRequests,
};

/** For tests: what the window has for whole buckets, over a session. Saved accounts and dialogs are the test's own. */
export class TestBuckets extends TestSession {
  readonly api: Client<typeof requests> = clientOf(this.registry, requests);
  /**
   * The defaults refuse, so that a test which gets this far without its own accounts or dialogs
   * fails instead of waiting.
   */
  accountClients: BucketServices['accountClients'] = {
    createS3ClientForAccount: () => Promise.reject(new Error('No saved accounts.')),
  };
  saved: BucketServices['saved'] = { unlock: async () => {}, getStoredAccount: () => null };
  dialogs: BucketServices['dialogs'] = {
    showMessageBox: () => Promise.reject(new Error('Nobody answers questions.')),
  };

  constructor(...signIn: ConstructorParameters<typeof TestSession>) {
    super(...signIn);
    // What the test puts in place later counts, too.
    const services: BucketServices = Object.create(this, { getMainWindow: { value: () => this.window } });
    // The services have the test itself as their prototype, so a field that is replaced later is
    // found on the next access. A spread would keep the old one.
    registerBuckets(this.registry, services);
  }
}
