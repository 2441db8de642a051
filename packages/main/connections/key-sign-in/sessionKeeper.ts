import type { S3Client } from '@aws-sdk/client-s3';
import { signInCancelled } from '@corvane/bridge/connections/signIn.ts';
import { unlessAborted } from '../../async/unlessAborted.ts';
import { codedError } from '../../errors/codedError.ts';
import type { SignedInIdentity } from '../identity/signedInIdentity.ts';
import type { BackgroundWork } from '../logout/backgroundWork.ts';
import { uninterrupted } from '../logout/requestCalls.ts';
import type { SessionOperationBarrier } from '../logout/sessionOperationBarrier.ts';
import { checkAwsRegionName } from '../session/awsRegionName.ts';
import type { S3ClientManager } from '../session/s3ClientManager.ts';
import { emptySession, type Session, type SessionCredentials } from '../session/session.ts';
import type { NewSession, SignInSession } from '../session/signInSession.ts';

/** In milliseconds: longer than it takes to find out that there is no way to a server. */
const longestSignIn = 45_000;

export interface SessionKeeperOptions {
  session: Session;
  clients: Pick<
    S3ClientManager,
    | 'clearClients'
    | 'getClient'
    | 'getEndpointConfig'
    | 'reset'
    | 'setCredentials'
    | 'setCurrentRegion'
    | 'setEndpointConfig'
  >;
  identity: Pick<SignedInIdentity, 'syncCredentialsToWorker'>;
  work: Pick<BackgroundWork, 'release' | 'resume'>;
  barrier: Pick<SessionOperationBarrier, 'closing' | 'generation' | 'run'>;
  /** The uploads that the user has cancelled, which a new sign-in lets them start again. */
  cancelledUploads: Pick<Set<string>, 'clear'>;
  /** How the account with the makers of the program stands. */
  getAccountAuthStatus: () => { email?: string };
}

/** Changes the session as a whole, everywhere it is known. Nothing else in the program writes to it. */
export class SessionKeeper implements SignInSession {
  readonly #options: SessionKeeperOptions;
  /** The end of the last sign-in asked for. */
  #lastSignIn: Promise<unknown> = Promise.resolve();
  /** What ends the sign-ins that are still to succeed. */
  readonly #cancellations = new Set<AbortController>();
  /** Raised by each new session and each sign-out, but not by renewed keys. */
  #changes = 0;

  constructor(options: SessionKeeperOptions) {
    this.#options = options;
  }

  signIn<Result>(work: (signal: AbortSignal) => Promise<Result>): Promise<Result> {
    const earlier = this.#lastSignIn;
    const signIn = this.untilCancelled(async (signal) => {
      await earlier;
      signal.throwIfAborted();
      return await uninterrupted(() => withinLimit(signal, work));
    });
    this.#lastSignIn = signIn.catch(() => {});
    return signIn;
  }

  async untilCancelled<Result>(work: (signal: AbortSignal) => Promise<Result>): Promise<Result> {
    const cancellation = new AbortController();
    const { signal } = cancellation;
    this.#cancellations.add(cancellation);
    try {
      return await unlessAborted(signal, work(signal));
    } finally {
      this.#cancellations.delete(cancellation);
    }
  }

  /** Ends the sign-ins that have not succeeded yet. The session stays as it is. */
  cancelSignIns(): void {
    for (const cancellation of this.#cancellations) cancellation.abort(new Error(signInCancelled));
  }

  /** Refuses an AWS Region that cannot be one, and leaves the session as it was. Signed out after any other failure. */
  install({ authMode, credentials, profileName, endpoint, expiresAt, regions }: NewSession): S3Client {
    const { session, clients, identity, cancelledUploads } = this.#options;
    const { region } = credentials;
    if (!endpoint) checkAwsRegionName(region);
    this.#changes++;
    try {
      cancelledUploads.clear();
      // What the user before has agreed to pay for holds for them alone.
      clients.reset();
      clients.setEndpointConfig(endpoint?.endpoint, endpoint?.forcePathStyle, regions);
      clients.setCredentials(authMode === 'cli' ? null : credentials, authMode, profileName, expiresAt);
      clients.setCurrentRegion(region);
      const s3 = clients.getClient(region);
      Object.assign(session, {
        s3,
        currentCredentials: credentials,
        currentProfileName: profileName,
        currentRegion: region,
        activeAuthMode: authMode,
      } satisfies Session);
      identity.syncCredentialsToWorker();
      return s3;
    } catch (error) {
      this.clear();
      throw error;
    }
  }

  renew(previous: SessionCredentials, renewed: SessionCredentials, expiresAt: number): boolean {
    const { session, clients, identity } = this.#options;
    const { activeAuthMode, currentCredentials, currentProfileName } = session;
    if (currentCredentials !== previous || !activeAuthMode) return false;
    session.currentCredentials = renewed;
    clients.setCredentials(renewed, activeAuthMode, currentProfileName, expiresAt);
    session.s3 = clients.getClient(session.currentRegion);
    identity.syncCredentialsToWorker();
    return true;
  }

  /** Moves the session to another Region and answers the client there. A failure changes nothing. */
  moveTo(region: string): S3Client {
    const { session, clients } = this.#options;
    if (!clients.getEndpointConfig()) checkAwsRegionName(region);
    const s3 = clients.getClient(region);
    clients.setCurrentRegion(region);
    Object.assign(session, { s3, currentRegion: region });
    return s3;
  }

  /** Lets the session go on with the network settings as they are now. */
  reconnect(): void {
    const { session, clients, identity } = this.#options;
    clients.clearClients();
    if (session.s3) {
      try {
        session.s3 = clients.getClient(session.currentRegion);
      } catch (error) {
        console.warn('[network settings] Could not rebuild the active S3 client', error);
      }
    }
    identity.syncCredentialsToWorker();
  }

  resumeWork(): void {
    const { session, work, barrier, getAccountAuthStatus } = this.#options;
    const { activeAuthMode: authMode, currentCredentials: credentials } = session;
    if (barrier.closing || !authMode || !credentials) return;
    const { generation } = barrier;
    const change = this.#changes;
    const isSignedIn = () => barrier.generation === generation && this.#changes === change;
    setImmediate(() => {
      if (!isSignedIn()) return;
      const email = authMode === 'accessKey' ? emailOf(getAccountAuthStatus) : null;
      // Admitted like a request, so that a logout waits for it.
      void barrier.run(() => work.resume({ authMode, credentials, email }, isSignedIn));
    });
  }

  clear(): void {
    const { session, clients, identity, work } = this.#options;
    this.#changes++;
    Object.assign(session, emptySession());
    clients.reset();
    identity.syncCredentialsToWorker();
    work.release();
  }
}

/** A server that never answers must not hold up later sign-ins and the logout, which wait for this one. */
async function withinLimit<Result>(
  cancelled: AbortSignal,
  work: (signal: AbortSignal) => Promise<Result>,
): Promise<Result> {
  const late = AbortSignal.timeout(longestSignIn);
  const signal = AbortSignal.any([cancelled, late]);
  try {
    return await unlessAborted(signal, work(signal));
  } catch (error) {
    if (error !== late.reason) throw error;
    throw codedError('NoAnswer', 'Signing in took too long. Check the network access, then retry.');
  }
}

/** Without it the work goes on, and only its reports are left out. */
function emailOf(getAccountAuthStatus: SessionKeeperOptions['getAccountAuthStatus']): string | null {
  try {
    return getAccountAuthStatus().email ?? null;
  } catch {
    return null;
  }
}
