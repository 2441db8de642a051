import { randomBytes, randomUUID } from 'node:crypto';

/** What the user does with the code on the verification page, or what comes of it otherwise. */
export type Decision = 'pending' | 'approved' | 'denied' | 'expired' | 'used';

interface Registration {
  secret: string;
  expiresAt: number;
  scopes: string[];
}

interface Authorization {
  userCode: string;
  clientId: string;
  startUrl: string;
  expiresAt: number;
  decision: Decision;
  slowDown: boolean;
}

interface Grant {
  clientId: string;
  startUrl: string;
  expiresAt: number;
}

type Input = Record<string, string | undefined>;

/** Hands out the tokens of portals as AWS does: to registered clients, for codes that users confirm. */
export class PortalSignIn {
  /** In seconds, for what is handed out from now on. */
  readonly lifetimes = { registration: 90 * 86_400, deviceCode: 600, token: 3600 };
  readonly #isPortal: (startUrl: string) => boolean;
  readonly #secrets: string[];
  readonly #registrations = new Map<string, Registration>();
  readonly #authorizations = new Map<string, Authorization>();
  readonly #accessTokens = new Map<string, Grant>();
  readonly #refreshTokens = new Map<string, Grant>();

  /** Adds what it hands out to the secrets. */
  constructor(isPortal: (startUrl: string) => boolean, secrets: string[]) {
    this.#isPortal = isPortal;
    this.#secrets = secrets;
  }

  registerClient({ clientType, scopes = [] }: { clientType?: string; scopes?: string[] }): Response {
    if (clientType !== 'public') return refusal('InvalidClientMetadataException');
    const clientId = randomUUID();
    const expiresAt = after(this.lifetimes.registration);
    const secret = this.#secret();
    this.#registrations.set(clientId, { secret, expiresAt, scopes });
    return Response.json({
      clientId,
      clientSecret: secret,
      clientIdIssuedAt: Math.floor(Date.now() / 1000),
      clientSecretExpiresAt: Math.floor(expiresAt / 1000),
    });
  }

  startDeviceAuthorization(input: Input): Response {
    const { clientId = '', startUrl = '' } = input;
    if (!this.#registrationOf(input)) return refusal('InvalidClientException');
    if (!this.#isPortal(startUrl)) return refusal('InvalidRequestException');
    const [deviceCode, userCode] = [randomUUID(), `CODE-${1000 + this.#authorizations.size}`];
    const expiresIn = this.lifetimes.deviceCode;
    const authorization = { userCode, clientId, startUrl, expiresAt: after(expiresIn), slowDown: false };
    this.#authorizations.set(deviceCode, { ...authorization, decision: 'pending' });
    return Response.json({
      deviceCode,
      userCode,
      verificationUri: `${startUrl}/#/device`,
      verificationUriComplete: `${startUrl}/#/device?user_code=${userCode}`,
      expiresIn,
      interval: 1,
    });
  }

  createToken(input: Input): Response {
    const registration = this.#registrationOf(input);
    if (!registration) return refusal('InvalidClientException');
    const { clientId = '', grantType, deviceCode = '', refreshToken = '' } = input;
    if (grantType === 'refresh_token') {
      const grant = this.#refreshTokens.get(refreshToken);
      if (grant?.clientId !== clientId)
        return refusal('InvalidGrantException', 'Invalid refresh token provided');
      this.#refreshTokens.delete(refreshToken);
      return this.#grant(registration, clientId, grant.startUrl);
    }
    if (grantType !== 'urn:ietf:params:oauth:grant-type:device_code') {
      return refusal('UnsupportedGrantTypeException');
    }
    const authorization = this.#authorizations.get(deviceCode);
    const error = authorization?.clientId === clientId ? judge(authorization) : 'InvalidGrantException';
    if (error || !authorization) return refusal(error);
    authorization.decision = 'used';
    return this.#grant(registration, clientId, authorization.startUrl);
  }

  /** The portal that a token opens. */
  portalOf(accessToken: string): string | undefined {
    const grant = this.#accessTokens.get(accessToken);
    return grant && grant.expiresAt > Date.now() ? grant.startUrl : undefined;
  }

  authorizationOf(userCode: string): Pick<Authorization, 'decision' | 'slowDown'> {
    const found = [...this.#authorizations.values()].find((known) => known.userCode === userCode);
    if (!found) throw new Error(`Nobody signs in with the code ${userCode}.`);
    return found;
  }

  endSessions(): void {
    this.#accessTokens.clear();
    this.#refreshTokens.clear();
  }

  #registrationOf({ clientId = '', clientSecret }: Input): Registration | undefined {
    const registration = this.#registrations.get(clientId);
    const holds = registration && registration.secret === clientSecret && registration.expiresAt > Date.now();
    return holds ? registration : undefined;
  }

  /** A refresh token comes only to clients that registered for the portals' accounts, and works once. */
  #grant({ scopes }: Registration, clientId: string, startUrl: string): Response {
    const expiresIn = this.lifetimes.token;
    const grant = { clientId, startUrl, expiresAt: after(expiresIn) };
    const accessToken = this.#secret();
    this.#accessTokens.set(accessToken, grant);
    const refreshToken = scopes.includes('sso:account:access') ? this.#secret() : undefined;
    if (refreshToken) this.#refreshTokens.set(refreshToken, grant);
    return Response.json({ accessToken, expiresIn, refreshToken, tokenType: 'Bearer' });
  }

  #secret(): string {
    const secret = randomBytes(48).toString('base64url');
    this.#secrets.push(secret);
    return secret;
  }
}

/** Why a code does not lead to a token yet, or never will. */
function judge(authorization: Authorization): string | undefined {
  if (authorization.slowDown) {
    authorization.slowDown = false;
    return 'SlowDownException';
  }
  if (authorization.expiresAt <= Date.now()) return 'ExpiredTokenException';
  const errors: Record<Decision, string | undefined> = {
    pending: 'AuthorizationPendingException',
    approved: undefined,
    denied: 'AccessDeniedException',
    expired: 'ExpiredTokenException',
    used: 'InvalidGrantException',
  };
  return errors[authorization.decision];
}

/** This service names its errors twice, as AWS and as OAuth do, and seldom adds a description. */
function refusal(name = 'InvalidGrantException', description: string | null = null): Response {
  const error = name.replace('Exception', '').replace(/(?<!^)[A-Z]/g, '_$&');
  return Response.json(
    { error: error.toLowerCase(), error_description: description },
    { status: name === 'InvalidClientException' ? 401 : 400, headers: { 'x-amzn-errortype': name } },
  );
}

const after = (seconds: number) => Date.now() + seconds * 1000;
