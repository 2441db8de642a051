import { isSameEndpoint } from '@corvane/bridge/connections/isSameEndpoint.ts';
import type {
  SavedAccount,
  SecretStorageStatus,
  StoredCredentials,
  WithoutSecret,
} from '@corvane/bridge/connections/savedCredentials.ts';
import { type Metadata, type Secret, withoutSecret } from '@corvane/bridge/connections/secret.ts';
import type { Shell } from '@corvane/shell';
import { StoreFile } from '../../disk/storeFile.ts';
import type { CliLogins } from '../session/signInServices.ts';
import { AccountSecrets } from './accountSecrets.ts';
import { removeOldStore } from './oldStores.ts';
import { SecretVault } from './secretVault.ts';

interface SavedConnectionsOptions {
  shell: Pick<Shell, 'secureStorage' | 'settings' | 'userDataFolder'>;
  cli: Pick<CliLogins, 'clearCliSessionIdentity' | 'clearAllCliSessionIdentities'>;
}

interface CredentialFile extends Record<string, unknown> {
  version: number;
  current?: Metadata<StoredCredentials>;
  /** Set when an earlier version's secret could not be taken over. */
  legacyReauthenticationRequired?: boolean | undefined;
}

interface AccountFile extends Record<string, unknown> {
  version: number;
  accounts: Metadata<SavedAccount>[];
  legacyReauthenticationRequired?: boolean | undefined;
}

/**
 * What the user stays signed in with, and the accounts that they keep. The secrets lie in vaults, the rest in plain
 * files. A call that needs a damaged file fails and leaves the file as it is.
 */
export class SavedConnections {
  readonly #shell: SavedConnectionsOptions['shell'];
  readonly #cli: SavedConnectionsOptions['cli'];
  readonly #credentials: StoreFile<CredentialFile>;
  readonly #accounts: StoreFile<AccountFile>;
  /** The key id tells to which credentials a secret belongs, should only one of the two files have been written. */
  readonly #credentialSecret: SecretVault<Secret & { accessKeyId?: string }>;
  readonly #accountSecrets: AccountSecrets;

  constructor({ shell, cli }: SavedConnectionsOptions) {
    this.#shell = shell;
    this.#cli = cli;
    this.#credentials = new StoreFile(shell, 'aws-credential-metadata-v2', { version: 2 });
    this.#accounts = new StoreFile(shell, 'aws-account-metadata-v2', { version: 2, accounts: [] });
    this.#credentialSecret = new SecretVault(shell, 'aws-credential-secret-v2');
    this.#accountSecrets = new AccountSecrets(shell);
  }

  /**
   * Settles once the keyring is open or the user has declined to open it. To be awaited before signing in with
   * saved keys: while the keyring is locked they cannot be read.
   */
  async unlock(): Promise<void> {
    await this.#shell.secureStorage.unlock();
  }

  /** Fails without a secret access key. */
  saveStoredCredentials(credentials: StoredCredentials): SecretStorageStatus {
    const { accessKeyId, secretAccessKey, sessionToken } = credentials;
    if (!secretAccessKey || typeof secretAccessKey !== 'string') {
      throw new Error('Missing or invalid secretAccessKey');
    }
    const storage = this.#credentialSecret.save({ accessKeyId, secretAccessKey, sessionToken });
    this.#credentials.replaceable.set({
      current: withoutSecret(credentials),
      legacyReauthenticationRequired: undefined,
    });
    removeOldStore(this.#shell, 'secure-aws-credentials');
    return storage;
  }

  /** Keeps what could be read of an earlier version's credentials, and notes that their secret is needed anew. */
  keepCredentialsWithoutSecret(credentials?: Metadata<StoredCredentials>): void {
    const current = credentials && { current: withoutSecret(credentials) };
    this.#credentials.store.set({ ...current, legacyReauthenticationRequired: true });
  }

  /** Null when there are none, or their secret cannot be read now. */
  getStoredCredentials(): StoredCredentials | null {
    const current = this.#credentials.store.get('current');
    const secret = current && this.#credentialSecret.load();
    if (!secret) return null;
    const { accessKeyId = current.accessKeyId } = secret;
    return accessKeyId === current.accessKeyId ? { ...current, ...secret } : null;
  }

  /** The stored credentials as the window may see them. */
  describeCredentials(): WithoutSecret<StoredCredentials> | null {
    const { current, legacyReauthenticationRequired } = this.#credentials.store.all();
    const hasSecret = this.#credentialSecret.hasSecret();
    return current
      ? { ...current, hasSecret, requiresReauthentication: legacyReauthenticationRequired || !hasSecret }
      : null;
  }

  clearStoredCredentials(): void {
    this.#credentialSecret.clear();
    this.#credentials.replaceable.clear();
    removeOldStore(this.#shell, 'secure-aws-credentials');
  }

  /** Replaces the whole list. An account that comes without its secret keeps the one it had. */
  saveStoredAccounts(accounts: readonly SavedAccount[]): SecretStorageStatus {
    const file = this.#accounts.store;
    const earlierCliProfiles = cliProfiles(file.get('accounts'));
    const earlierSecrets = this.#accountSecrets.loadAll();
    // A later entry takes the place of an earlier one with the same id.
    const list = [...new Map(accounts.map((account) => [account.id, account])).values()];

    const secrets = new Map<string, Secret>();
    const absent: string[] = [];
    for (const account of list.filter(({ authMethod }) => authMethod === 'accessKey')) {
      const secret = secretOf(account) ?? earlierSecrets.get(account.id) ?? this.#currentSecretFor(account);
      if (secret) secrets.set(account.id, secret);
      else absent.push(account.id);
    }
    const storage = this.#accountSecrets.saveAll(secrets, absent);
    file.set({ accounts: list.map(withoutSecret), legacyReauthenticationRequired: undefined });

    for (const profile of earlierCliProfiles.difference(cliProfiles(list))) {
      this.#cli.clearCliSessionIdentity(profile);
    }
    return storage;
  }

  /** The saved accounts without their secrets, for which nobody has to ask the keyring. */
  listStoredAccounts(): Metadata<SavedAccount>[] {
    return this.#accounts.store.get('accounts') ?? [];
  }

  getStoredAccounts(): SavedAccount[] {
    const secrets = this.#accountSecrets.loadAll();
    return this.listStoredAccounts().map((account) => ({ ...account, ...secrets.get(account.id) }));
  }

  getStoredAccount(id: string): SavedAccount | null {
    return this.getStoredAccounts().find((account) => account.id === id) ?? null;
  }

  /** The saved accounts as the window may see them. */
  describeAccounts(): WithoutSecret<SavedAccount>[] {
    return this.getStoredAccounts().map((account) => {
      const hasSecret = account.authMethod !== 'accessKey' || secretOf(account) !== undefined;
      return { ...withoutSecret(account), hasSecret, requiresReauthentication: !hasSecret };
    });
  }

  clearStoredAccounts(): void {
    this.#accountSecrets.clear();
    this.#accounts.replaceable.clear();
    removeOldStore(this.#shell, 'secure-aws-accounts');
    this.#cli.clearAllCliSessionIdentities();
  }

  /** Keeps what could be read of an earlier version's accounts, and notes that their secrets are needed anew. */
  keepAccountsWithoutSecrets(accounts?: readonly Metadata<SavedAccount>[]): void {
    const kept = accounts && { accounts: accounts.map(withoutSecret) };
    this.#accounts.store.set({ ...kept, legacyReauthenticationRequired: true });
  }

  /** The secret of the current credentials, when the account is the same one. */
  #currentSecretFor({ accessKeyId, endpointUrl }: SavedAccount): Secret | undefined {
    const current = this.#credentials.store.get('current');
    const isSame = current?.accessKeyId === accessKeyId && isSameEndpoint(current?.endpointUrl, endpointUrl);
    // Read last, as asking a locked keyring takes a while.
    return isSame ? secretOf(this.getStoredCredentials() ?? {}) : undefined;
  }
}

/** The profiles of the accounts that sign in through the AWS CLI; '' stands for its default login. */
function cliProfiles(accounts: readonly Metadata<SavedAccount>[] = []): Set<string> {
  return new Set(
    accounts.flatMap(({ authMethod, profileName }) => (authMethod === 'cli' ? profileName || '' : [])),
  );
}

function secretOf({
  secretAccessKey,
  sessionToken,
}: { [Field in keyof Secret]?: Secret[Field] | undefined }): Secret | undefined {
  return secretAccessKey ? { secretAccessKey, sessionToken } : undefined;
}
