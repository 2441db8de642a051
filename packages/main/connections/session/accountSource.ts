import { isDeepStrictEqual } from 'node:util';
import type { S3Client } from '@aws-sdk/client-s3';
import { isSameEndpoint } from '@corvane/bridge/connections/isSameEndpoint.ts';
import type { SavedAccount } from '@corvane/bridge/connections/savedCredentials.ts';
import { hasCode, isOffline } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { closeWhenIdle } from './closeWhenIdle.ts';
import type { ClientSource } from './lastingRequests.ts';

type Account = Omit<SavedAccount, 'secretAccessKey' | 'sessionToken'>;

interface Options {
  /** The account as it is saved now. Fails when it was removed. */
  findAccount(): Account;
  /** Fails with "UnusableAccount" where no sign-in helps. */
  createClient(): Promise<S3Client>;
  /** Has the account's settings, but no keys yet. */
  first: S3Client;
}

/** The clients of a saved account, a new one whenever it has new keys. */
export class AccountSource implements ClientSource {
  readonly signInReason: string;
  readonly #options: Options;
  #account: Account;
  #client: S3Client;
  #close: () => void;
  /** The look under way, which requests that are sent side by side share. */
  #finding: Promise<S3Client> | undefined;

  constructor(options: Options) {
    this.#options = options;
    this.#account = options.findAccount();
    this.signInReason = `Waiting for you to sign in to “${this.#account.label || this.#account.id}” again…`;
    this.#client = options.first;
    this.#close = closeWhenIdle(options.first);
  }

  get config(): S3Client['config'] {
    return this.#client.config;
  }

  async getClient(isExpired: (client: S3Client) => boolean): Promise<S3Client> {
    this.#finding ??= this.#find(isExpired).finally(() => {
      this.#finding = undefined;
    });
    return await this.#finding;
  }

  close(): void {
    this.#close();
  }

  async #find(isExpired: (client: S3Client) => boolean): Promise<S3Client> {
    const account = this.#options.findAccount();
    if (!isSameEndpoint(account.endpointUrl, this.#account.endpointUrl)) {
      throw codedError('ConnectionChanged', 'The saved profile belongs to another server now.');
    }
    const keys = await this.#client.config.credentials().catch(() => undefined);
    const isRefused = isExpired(this.#client);
    const isOver = !keys || (keys.expiration && keys.expiration.getTime() <= Date.now());
    if (!isOver && !isRefused && isDeepStrictEqual(account, this.#account)) return this.#client;

    const client = await this.#options.createClient().catch(explainKeys);
    const newKeys = await client.config.credentials().catch(explainKeys);
    if (
      isRefused &&
      newKeys.accessKeyId === keys?.accessKeyId &&
      newKeys.sessionToken === keys.sessionToken
    ) {
      client.destroy();
      return this.#client;
    }
    this.#close();
    this.#close = closeWhenIdle(client);
    this.#account = account;
    this.#client = client;
    return client;
  }
}

/** Where an account's keys cannot be had, the user has to sign in, or to wait for the network. */
function explainKeys(error: unknown): never {
  if (isOffline(error) || hasCode(error, 'UnusableAccount')) throw error;
  throw codedError('CredentialsExpired', messageOf(error));
}
