import { checkAwsRegion } from './awsRegion.ts';
import { BrowserLogin } from './browserLogin.ts';

/** The browser logins that run or have ended, the last one of each profile. */
export class BrowserLogins {
  readonly #logins = new Map<string, BrowserLogin>();
  #starting = false;
  /** Raised by each `stop`, for a login that is only being prepared then. */
  #stops = 0;

  /** Whether a login has been asked for whose address is not known yet. */
  get isStarting(): boolean {
    return this.#starting;
  }

  get(profileName: string): BrowserLogin | undefined {
    return this.#logins.get(profileName);
  }

  /** Settles with the address to sign in at, if the AWS CLI names one. */
  async start(
    profileName: string,
    region: string,
    prepare: () => Promise<{ program: string; env: NodeJS.ProcessEnv }>,
  ): Promise<string | undefined> {
    if (this.#starting) throw new Error('A login is already in progress. Please wait for it to complete.');
    checkAwsRegion(region);
    this.#starting = true;
    const stops = this.#stops;
    try {
      const { program, env } = await prepare();
      if (this.#stops !== stops) throw new Error('AWS CLI login was cancelled.');
      // One whose address the user has left would still write into the same folder.
      this.#logins.get(profileName)?.stop();
      const login = new BrowserLogin(program, region, env);
      this.#logins.set(profileName, login);
      return await login.address;
    } finally {
      this.#starting = false;
    }
  }

  /** Forgets a profile's login, or all, unless it still runs. */
  forget(profileName?: string): void {
    for (const [name, { state }] of this.#logins)
      if (state !== 'pending' && (profileName === undefined || name === profileName))
        this.#logins.delete(name);
  }

  stop(): void {
    this.#stops++;
    for (const login of this.#logins.values()) login.stop();
  }
}
