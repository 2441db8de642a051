/*
 * Lets tests call the object, text and share requests as the window would, with the shares kept in
 * a temporary folder that goes when the session is disposed of.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Client } from '@corvane/bridge/declare.ts';
import { shareRequests } from '@corvane/bridge/delivery/shares.ts';
import { browsingRequests } from '@corvane/bridge/objects/browsing.ts';
import { objectTextRequests } from '@corvane/bridge/objects/objectText.ts';
import { registerShares, ShareRegistry } from '../delivery/index.ts';
import { clientOf } from '../testing/testClient.ts';
import { TestSession } from '../testing/testSession.ts';
import { storesIn } from '../testing/testStores.ts';
import { registerObjects } from './registerObjects.ts';

const requests = { ...browsingRequests, ...objectTextRequests, ...shareRequests };

/** For tests: what the window has for objects, over a session. */
export class TestObjects extends TestSession {
  /**
   * Fields are set before the rest of the constructor runs, so the folder exists when the stores
   * are made in it.
   */
  readonly #folder = mkdtempSync(join(tmpdir(), 'corvane-objects-'));
  readonly api: Client<typeof requests>;

  constructor(...signIn: ConstructorParameters<typeof TestSession>) {
    super(...signIn);
    const shares = new ShareRegistry(storesIn(this.#folder));
    // Both registrations must get the same registry, or sharesList would not find what
    // generatePresignedUrl has added.
    registerObjects(this.registry, { ...this, shares, getMainWindow: () => this.window });
    registerShares(this.registry, { ...this, shares });
    this.api = clientOf(this.registry, requests);
  }

  override [Symbol.dispose](): void {
    // The session is closed before the folder under its stores is removed.
    super[Symbol.dispose]();
    rmSync(this.#folder, { recursive: true });
  }
}
