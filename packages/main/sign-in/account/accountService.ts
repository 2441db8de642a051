import { hash } from 'node:crypto';
import type { AccountAuthStatus } from '@corvane/bridge/sign-in/account.ts';
import type { Shell } from '@corvane/shell';
import { withinTime } from '../../async/withinTime.ts';
import type { NetworkSettings } from '../../connections/index.ts';
import { StoreFile } from '../../disk/storeFile.ts';
import type { AccountSession } from './accountSession.ts';
import { type AccountAnswer, type AccountRequest, sendRequest } from './sendRequest.ts';

export interface AccountServiceOptions {
  shell: Pick<Shell, 'settings'>;
  network: Pick<NetworkSettings, 'networkOptionsSnapshot'>;
  /** Tells this computer from others. */
  getMachineId(): Promise<string>;
  /** Where the service is. */
  address?: string | undefined;
  /** Who is signed in to it, as it stands. Without it nobody can sign in. */
  getSession?: (() => AccountSession | undefined) | undefined;
}

interface Values extends Record<string, unknown> {
  deviceId: string;
  /** Tells for which account, service and computer this id was given. */
  registeredFor: string;
}

/** In milliseconds: a token that ends sooner is renewed first. */
const spareTime = 60_000;
/** In milliseconds. */
const longestRenewal = 30_000;

/** The user's account with the makers of the program, at their service. */
export class AccountService {
  readonly #options: AccountServiceOptions;
  readonly #address: string | undefined;
  readonly #file: StoreFile<Values>;
  /** Calls side by side share one, as a second one could end the sign-in. */
  readonly #renewals = new WeakMap<AccountSession, Promise<boolean>>();

  constructor(options: AccountServiceOptions) {
    this.#options = options;
    this.#address = checkAddress(options.address);
    this.#file = new StoreFile(options.shell, 'account-device', {});
  }

  readonly getAccountAuthStatus = (): AccountAuthStatus => {
    const available = this.#address !== undefined && this.#options.getSession !== undefined;
    const email = available ? this.#options.getSession?.()?.email : undefined;
    return { available, authenticated: email !== undefined, ...(email !== undefined && { email }) };
  };

  /** Asks the service in the name of who is signed in to it. Answers also what it refuses. */
  readonly accountApiRequest = async (path: string, request: AccountRequest = {}): Promise<AccountAnswer> => {
    if (!path.startsWith('/v2/')) throw new Error('account API path is invalid');
    if (!this.getAccountAuthStatus().available) throw new Error('account login is not enabled');
    const session = this.#options.getSession?.();
    if (!session) throw new Error('account is not authenticated');
    const deviceId = await this.#findDeviceId(session, request.signal);
    return await this.#send(session, path, {
      ...request,
      headers: { ...request.headers, 'X-Device-Id': deviceId },
    });
  };

  /** What the service calls this computer, which it gets to know by the first request. */
  async #findDeviceId(session: AccountSession, signal: AbortSignal | undefined): Promise<string> {
    const machineId = await this.#options.getMachineId();
    const registeredFor = hash('sha256', JSON.stringify([this.#address, session.email, machineId]));
    const store = this.#file.replaceable;
    const known = store.get('deviceId');
    if (known && store.get('registeredFor') === registeredFor) return known;

    const { ok, status, body } = await this.#send(session, '/v2/devices', {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ machineId, name: deviceNames[process.platform] ?? 'Linux computer' }),
      ...(signal && { signal }),
    });
    const deviceId = ok && JSON.parse(body).deviceId;
    if (!deviceId)
      throw new Error(`This computer could not be registered with the account (HTTP ${status}).`);
    store.set({ deviceId, registeredFor });
    return deviceId;
  }

  async #send(session: AccountSession, path: string, request: AccountRequest): Promise<AccountAnswer> {
    const send = async (accessToken: string) => {
      request.signal?.throwIfAborted();
      const headers = { ...request.headers, Authorization: `Bearer ${accessToken}` };
      const answer = await sendRequest(this.#address + path, { ...request, headers }, this.#options.network);
      this.#expectSession(session);
      return answer;
    };
    const accessToken = await this.#findToken(session);
    const answer = await send(accessToken);
    return answer.status === 401 ? await send(await this.#findToken(session, accessToken)) : answer;
  }

  /** Finds a token that lasts, and is another than the one that was refused. */
  async #findToken(session: AccountSession, refused?: string): Promise<string> {
    this.#expectSession(session);
    const { accessToken, expiresAt } = session.getToken();
    if (accessToken !== refused && expiresAt - Date.now() > spareTime) return accessToken;
    let renewal = this.#renewals.get(session);
    if (!renewal) {
      renewal = withinTime(session.renew(), longestRenewal, 'The account service did not answer in time.');
      this.#renewals.set(session, renewal);
      void renewal.catch(() => {}).then(() => this.#renewals.delete(session));
    }
    if (!(await renewal)) throw new Error('account session has expired');
    this.#expectSession(session);
    return session.getToken().accessToken;
  }

  /** What one account is asked must not reach another, nor its answer. */
  #expectSession(session: AccountSession): void {
    if (this.#options.getSession?.() !== session) {
      throw new Error('Account session changed. Please try again.');
    }
  }
}

const deviceNames: Partial<Record<NodeJS.Platform, string>> = { darwin: 'Mac', win32: 'Windows PC' };

/** Nothing for an address to which the user's tokens would go in the clear. */
function checkAddress(address: string | undefined): string | undefined {
  if (!address) return undefined;
  const url = URL.parse(address);
  const isHere = ['localhost', '127.0.0.1', '[::1]'].includes(url?.hostname ?? '');
  if (url?.protocol === 'https:' || (url?.protocol === 'http:' && isHere)) return address.replace(/\/+$/, '');
  console.warn('[account] The address of the account service must begin with https://');
  return undefined;
}
