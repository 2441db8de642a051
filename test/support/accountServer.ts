import { once } from 'node:events';
import http, { type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { json } from 'node:stream/consumers';
import { onTestFinished } from 'vitest';

type Entry = Record<string, unknown>;

/** What the server answers in place of the right answer; nothing at all when it is silent. */
type Fault = { status: number; body: string } | 'silent';

interface Account {
  email: string;
  deviceIds: Set<string>;
  entries: Map<string, Entry>;
}

export interface AccountServerRequest {
  /** Method and path. */
  name: string;
  /** Whose token came with it. */
  email: string | undefined;
  deviceId: string | undefined;
  body: Entry;
}

/** The account service on this machine: it keeps a list of sync profiles for each account. */
export class AccountServer {
  readonly address: string;
  /** All that have come, in order. */
  readonly requests: AccountServerRequest[] = [];
  /** For the next requests, one each. */
  readonly next: Fault[] = [];
  readonly #accounts = new Map<string, Account>();
  readonly #tokens = new Map<string, Account>();
  #lastToken = 0;

  constructor(address: string) {
    this.address = address;
  }

  /** Signs a user in, as `AccountService` takes it. */
  signIn(email: string): TestAccountSession {
    return new TestAccountSession(email, () => this.#giveToken(email));
  }

  /** Lets nobody in any more with the tokens given so far. */
  revokeTokens(): void {
    this.#tokens.clear();
  }

  /** The profiles that an account knows. */
  profilesOf(email: string): Entry[] {
    return [...this.#accountOf(email).entries.values()];
  }

  /** Puts a profile on an account's list, as another computer does. */
  addProfile(email: string, entry: Entry): void {
    this.#accountOf(email).entries.set(keyOf(entry), entry);
  }

  /** Answers the status and the content. */
  async answer(request: IncomingMessage): Promise<[status: number, body: string] | undefined> {
    const account = this.#tokens.get(request.headers.authorization?.replace('Bearer ', '') ?? '');
    const deviceId = request.headers['x-device-id'] as string | undefined;
    const name = `${request.method} ${request.url}`;
    const body = Number(request.headers['content-length']) ? ((await json(request)) as Entry) : {};
    this.requests.push({ name, email: account?.email, deviceId, body });
    const fault = this.next.shift();
    if (fault) return fault === 'silent' ? undefined : [fault.status, fault.body];
    if (!account) return [401, '{"error":"invalid_token"}'];
    if (name === 'POST /v2/devices') {
      const id = `device-of-${account.email}`;
      account.deviceIds.add(id);
      return [200, JSON.stringify({ deviceId: id })];
    }
    if (!account.deviceIds.has(deviceId ?? '')) return [403, '{"error":"unknown_device"}'];
    const reply = this.#answerProfiles(name, account.entries, body);
    return reply ? [200, JSON.stringify(reply)] : [404, '{"error":"not_found"}'];
  }

  #answerProfiles(name: string, entries: Account['entries'], body: Entry): Entry | undefined {
    const key = keyOf(body);
    const known = entries.get(key);
    if (name === 'GET /v2/sync/profiles') return { profiles: [...entries.values()] };
    if (name === 'PUT /v2/sync/profiles') entries.set(key, body);
    else if (name === 'DELETE /v2/sync/profiles') entries.delete(key);
    else if (name === 'PATCH /v2/sync/profiles/status' && known) entries.set(key, { ...known, ...body });
    else return undefined;
    return {};
  }

  #accountOf(email: string): Account {
    const account = this.#accounts.get(email) ?? { email, deviceIds: new Set(), entries: new Map() };
    this.#accounts.set(email, account);
    return account;
  }

  #giveToken(email: string): string {
    const token = `token-${++this.#lastToken}`;
    this.#tokens.set(token, this.#accountOf(email));
    return token;
  }
}

/** A sign-in whose tokens last an hour. */
export class TestAccountSession {
  readonly email: string;
  /** Whether the service gives another token. */
  isRenewable = true;
  renewals = 0;
  readonly #giveToken: () => string;
  #token: { accessToken: string; expiresAt: number };

  constructor(email: string, giveToken: () => string) {
    this.email = email;
    this.#giveToken = giveToken;
    this.#token = this.#take();
  }

  readonly getToken = () => this.#token;

  /** Leaves the token so many milliseconds. */
  endIn(milliseconds: number): void {
    this.#token = { ...this.#token, expiresAt: Date.now() + milliseconds };
  }

  async renew(): Promise<boolean> {
    this.renewals++;
    if (this.isRenewable) this.#token = this.#take();
    return this.isRenewable;
  }

  #take() {
    return { accessToken: this.#giveToken(), expiresAt: Date.now() + 3_600_000 };
  }
}

/** Starts an account service that goes with the test. */
export async function startAccountServer(): Promise<AccountServer> {
  const server = http.createServer(async (request, response) => {
    const answer = await service.answer(request);
    if (answer) response.writeHead(answer[0]).end(answer[1]);
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(async () => {
    const closed = once(server.close(), 'close');
    server.closeAllConnections();
    await closed;
  });
  const service = new AccountServer(`http://127.0.0.1:${(server.address() as AddressInfo).port}`);
  return service;
}

const keyOf = ({ machineId, profileId }: Entry) => `${machineId}/${profileId}`;
