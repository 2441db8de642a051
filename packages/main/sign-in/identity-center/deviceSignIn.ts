import { RegisterClientCommand, StartDeviceAuthorizationCommand } from '@aws-sdk/client-sso-oidc';
import type { DeviceAuthorization, SsoPortal } from '@corvane/bridge/sign-in/identityCenter.ts';
import type { SsoToken } from '../../connections/index.ts';
import type { PortalClients } from './portalClients.ts';
import type { PortalTokens } from './portalTokens.ts';
import { type Registration, requestToken } from './requestToken.ts';

/** How long the user may take to confirm. */
const LIFETIME_MS = 10 * 60_000;

/** The answers of the sign-in service that are no mishap, as the window knows them. */
const codes: Record<string, string> = {
  AuthorizationPendingException: 'AUTHORIZATION_PENDING',
  SlowDownException: 'SLOW_DOWN',
  ExpiredTokenException: 'EXPIRED_TOKEN',
};

/** A sign-in under way. */
interface SignIn {
  /** Aborted when something takes its place or cancels it. */
  readonly end: AbortController;
  /** Once the service has answered the start: what the user's confirmation is asked for with. */
  pending?: { deviceCode: string; registration: Registration; expiresAt: number };
  isAsking: boolean;
}

/** Signs in to a portal: the user confirms a code in the browser while the program asks for the token. */
export class DeviceSignIn {
  readonly #clients: PortalClients;
  readonly #tokens: PortalTokens;
  readonly #clientName: string;
  #current: SignIn | undefined;

  /** The user sees the client's name on the page where they confirm. */
  constructor(clients: PortalClients, tokens: PortalTokens, clientName: string) {
    this.#clients = clients;
    this.#tokens = tokens;
    this.#clientName = clientName;
  }

  /** Whether a sign-in is starting or waits for the user. */
  get isPending(): boolean {
    const { pending } = this.#current ?? {};
    return !!this.#current && (!pending || pending.expiresAt > Date.now());
  }

  /** Takes the place of a pending sign-in. Fails with "SUPERSEDED" when another start or a cancellation does so. */
  async start(portal: SsoPortal): Promise<DeviceAuthorization> {
    this.#end();
    const signIn: SignIn = { end: new AbortController(), isAsking: false };
    const { signal } = signIn.end;
    this.#current = signIn;
    try {
      const registration = await this.#register(portal, signal);
      const authorization = await this.#authorize(registration, signal);
      signal.throwIfAborted();
      const { deviceCode } = authorization;
      signIn.pending = { deviceCode, registration, expiresAt: Date.now() + LIFETIME_MS };
      return authorization;
    } catch (error) {
      if (signal.aborted) throw new Error('SUPERSEDED');
      this.#end();
      throw error;
    }
  }

  /**
   * Asks once for the token of a confirmed sign-in, and keeps it. Fails with "AUTHORIZATION_PENDING" or "SLOW_DOWN"
   * until the user has confirmed, and with "SUPERSEDED" for any other sign-in than the current one. Every other
   * failure ends the sign-in.
   */
  async poll(deviceCode: string): Promise<SsoToken> {
    const signIn = this.#current;
    if (!signIn?.pending || signIn.pending.deviceCode !== deviceCode) throw new Error('SUPERSEDED');
    // A second question would be refused when the first one gets the token, and hide that.
    if (signIn.isAsking) throw new Error('AUTHORIZATION_PENDING');
    signIn.isAsking = true;
    const { signal } = signIn.end;
    try {
      const { registration, expiresAt } = signIn.pending;
      if (expiresAt <= Date.now()) throw new Error('EXPIRED_TOKEN');
      const grant = { grantType: 'urn:ietf:params:oauth:grant-type:device_code', deviceCode };
      const token = await requestToken(this.#clients, registration, grant, signal);
      signal.throwIfAborted();
      this.#end();
      this.#tokens.save(token);
      this.#tokens.activate(token);
      return token;
    } catch (error) {
      if (signal.aborted) throw new Error('SUPERSEDED');
      const code = error instanceof Error ? codes[error.name] : undefined;
      if (code !== 'AUTHORIZATION_PENDING' && code !== 'SLOW_DOWN') this.#end();
      throw code ? new Error(code) : error;
    } finally {
      signIn.isAsking = false;
    }
  }

  /** Ends the sign-in with this code, or one whose start has not been answered yet. */
  cancel(deviceCode: string): void {
    const { pending } = this.#current ?? {};
    if (!pending || pending.deviceCode === deviceCode) this.#end();
  }

  #end(): void {
    this.#current?.end.abort();
    this.#current = undefined;
  }

  async #register({ startUrl, region }: SsoPortal, abortSignal: AbortSignal): Promise<Registration> {
    // The scope is what makes the service hand out refresh tokens.
    const scopes = ['sso:account:access'];
    const client = { clientName: this.#clientName, clientType: 'public', scopes };
    const answer = await this.#clients
      .signIn(region)
      .send(new RegisterClientCommand(client), { abortSignal });
    const { clientId = '', clientSecret = '', clientSecretExpiresAt = 0 } = answer;
    return {
      startUrl,
      region,
      clientId,
      clientSecret,
      clientSecretExpiresAt: clientSecretExpiresAt * 1000,
    };
  }

  async #authorize(registration: Registration, abortSignal: AbortSignal): Promise<DeviceAuthorization> {
    const { region, startUrl, clientId, clientSecret } = registration;
    const command = new StartDeviceAuthorizationCommand({ clientId, clientSecret, startUrl });
    const answer = await this.#clients.signIn(region).send(command, { abortSignal });
    const { deviceCode = '', userCode = '', verificationUri = '', expiresIn = LIFETIME_MS / 1000 } = answer;
    const { verificationUriComplete = verificationUri, interval = 5 } = answer;
    return { deviceCode, userCode, verificationUri, verificationUriComplete, expiresIn, interval };
  }
}
