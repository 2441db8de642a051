import type { WorkerCredentials } from '../../../connections/index.ts';
import type { CliIdentityChange, UploadTask } from '../messages.ts';
import { CliKeys } from './cliKeys.ts';
import { UploadSignIn } from './uploadSession.ts';

/** The sign-in of the main process, as the worker was told last. */
export class CurrentSession {
  readonly #onCliIdentityChanged: (change: CliIdentityChange, session: UploadSignIn) => Promise<void>;
  #session: UploadSignIn | undefined;
  #cliKeys: CliKeys | undefined;
  #editIdentity: string | null = null;

  constructor(onCliIdentityChanged: (change: CliIdentityChange, session: UploadSignIn) => Promise<void>) {
    this.#onCliIdentityChanged = onCliIdentityChanged;
  }

  get session(): UploadSignIn | undefined {
    return this.#session;
  }

  updateCredentials(credentials: WorkerCredentials): void {
    const { authMode, cliPaths, editIdentity } = credentials;
    this.#cliKeys =
      authMode === 'cli' && cliPaths
        ? new CliKeys(
            { ...credentials, cliPaths },
            (change) => {
              session.clearClients();
              return this.#onCliIdentityChanged(change, session);
            },
            this.#cliKeys,
          )
        : undefined;
    const session = new UploadSignIn(credentials, this.#cliKeys);
    this.#session = session;
    this.#editIdentity = editIdentity ?? null;
  }

  /** The current sign-in is known under another identity. */
  updateEditIdentity(identity: string | null): void {
    this.#editIdentity = identity ?? null;
    this.#session?.addIdentity(this.#editIdentity);
  }

  /** Whether a file that is edited in place would be saved by somebody else than who opened it. */
  editIdentityMismatch({ editInPlace }: Pick<UploadTask, 'editInPlace'>): boolean {
    return editInPlace !== undefined && editInPlace.identity !== this.#editIdentity;
  }
}
