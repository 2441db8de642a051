/*
 * Signs in with access keys in one fixed order: check the request, try the keys with a client of
 * their own, then save them and install the new session. Both public methods take this path
 * through the keeper and differ only in how a listing without network counts. A request that
 * merely repeats the running CLI or SSO session takes a short way, which saves and installs
 * nothing. Whatever is thrown underway comes back as a result with `success: false`.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import type { EndpointConfig } from '@corvane/bridge/connections/compatibleEndpoints.ts';
import type { LoginCredentialsRequest, SignInResult } from '@corvane/bridge/connections/signIn.ts';
import { areKeysRefused, isOffline } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { createCompatibleS3Client } from '../compatible/client.ts';
import { detectCompatibleProvider } from '../compatible/detect.ts';
import {
  normalizeCompatibleEndpoint,
  normalizeCompatibleRegion,
  unresolvedEndpointPlaceholder,
} from '../compatible/endpoint.ts';
import { isCliManagedPlaceholder, keysOf } from '../identity/signingCredentials.ts';
import { stackOf } from '../logout/stackOf.ts';
import type { NetworkSettings } from '../network/networkSettings.ts';
import { checkAwsRegionName } from '../session/awsRegionName.ts';
import { RegionMemory } from '../session/regionMemory.ts';
import type { Session } from '../session/session.ts';
import type { SsoPortals } from '../session/signInServices.ts';
import type { SavedConnections } from '../storage/savedConnections.ts';
import { listBucketNames, listUnlessOffline } from './listBuckets.ts';
import type { SessionKeeper } from './sessionKeeper.ts';

export interface KeySignInOptions {
  session: Readonly<Session>;
  keeper: Pick<SessionKeeper, 'install' | 'moveTo' | 'resumeWork' | 'signIn'>;
  network: Pick<NetworkSettings, 'awsClientNetworkConfig'>;
  saved: Pick<SavedConnections, 'saveStoredCredentials'>;
  sso: Pick<SsoPortals, 'clearSSOTokens'>;
}

/**
 * Makes access keys the session, for AWS or a compatible server, once they have listed its buckets. It never fails, but answers
 * why the session stays as it was.
 */
export type LoginWithCredentials = (request: LoginCredentialsRequest) => Promise<SignInResult>;

export interface KeySignIn {
  loginWithCredentials: LoginWithCredentials;
  /** Signs in with keys that have worked before: they need no network, without which the buckets stay unknown. */
  loginWithProvenKeys(request: LoginCredentialsRequest): Promise<SignInResult<string[] | undefined>>;
}

export function createKeySignIn(options: KeySignInOptions): KeySignIn {
  return {
    loginWithCredentials: (request) => signInOrExplain(options, request, listBucketNames),
    // Without network `listIfOnline` gives undefined rather than failing, so `signIn` still goes
    // on to save and install the keys.
    loginWithProvenKeys: (request) => signInOrExplain(options, request, listIfOnline),
  };
}

/** Lists the buckets of a connection, or fails when its keys are of no use. */
type Check<Buckets> = (client: S3Client) => Promise<Buckets>;

function signInOrExplain<Buckets>(
  options: KeySignInOptions,
  request: LoginCredentialsRequest,
  check: Check<Buckets>,
): Promise<SignInResult<Buckets | string[]>> {
  // The catch stands outside `keeper.signIn`, so it also answers for an aborted attempt and for a
  // bad endpoint or Region name.
  return options.keeper
    .signIn((signal) => signIn(options, request, check, signal))
    .catch((error) => {
      console.error('[IPC loginWithCredentials] Login failed:', stackOf(error));
      // Listing wraps some failures in an error with clearer words and keeps the original as its
      // `cause`, so a refusal of the keys may stand one level down.
      const areRefused = areKeysRefused(error) || areKeysRefused(error.cause);
      return {
        success: false,
        error: messageOf(error) || 'Unknown login error.',
        ...(areRefused && { reauthenticationRequired: true }),
        ...(isOffline(error) && { isOffline: true }),
      };
    });
}

async function signIn<Buckets>(
  options: KeySignInOptions,
  request: LoginCredentialsRequest,
  check: Check<Buckets>,
  signal: AbortSignal,
): Promise<SignInResult<Buckets | string[]>> {
  const { session, keeper, saved, sso } = options;
  // An empty `endpointUrl` counts as none and means AWS. `endpoint` being undefined stands for AWS
  // from here on.
  const endpoint = request.endpointUrl ? checkEndpoint(request) : undefined;
  const region = endpoint ? normalizeCompatibleRegion(request.regionType) : request.regionType;
  console.log(`[IPC loginWithCredentials] Attempting login for region: ${region}`);

  // This must come before the placeholder is rejected below: during a CLI session the placeholder
  // is the expected echo, and only without such a session is it an error.
  if (isEcho(session, request)) {
    console.log(
      `[IPC loginWithCredentials] Echo of ${session.activeAuthMode} session — reusing existing client manager state.`,
    );
    // Only the listing may fail without harm. An error thrown by `moveTo` itself arises before
    // `listBucketsIfAllowed` runs, and so fails the sign-in.
    return { success: true, buckets: await listBucketsIfAllowed(keeper.moveTo(region)) };
  }
  if (isCliManagedPlaceholder(request)) {
    console.warn('[IPC loginWithCredentials] Rejected CLI-managed sentinel: no active CLI login session.');
    return {
      success: false,
      error: 'CLI login session is not active. Please complete the CLI login flow first.',
      buckets: [],
    };
  }

  if (!endpoint) checkAwsRegionName(region);
  // The client that tries the keys and the installed session share this one memory, so what the
  // first listing teaches is kept.
  const regions = new RegionMemory();
  const buckets = await checkKeys(options, { request, region, endpoint, regions }, check);

  // From here on nothing waits, so that nobody sees the new identity with the old session.
  signal.throwIfAborted();
  // The endpoint is saved as it was entered, but the Region as normalized above. A missing profile
  // name is saved as '', while the session gets null for it.
  saved.saveStoredCredentials({
    credentialType: 'accessKey',
    accessKeyId: request.accessKeyId,
    secretAccessKey: request.secretAccessKey,
    sessionToken: request.sessionToken,
    region,
    profileName: request.profileName ?? '',
    endpointUrl: request.endpointUrl,
    forcePathStyle: request.forcePathStyle,
  });
  // Asked before `install`, while the session is still the previous one.
  if (session.activeAuthMode === 'sso') sso.clearSSOTokens();
  keeper.install({
    authMode: 'accessKey',
    credentials: { ...keysOf(request), region },
    profileName: request.profileName || null,
    endpoint,
    regions,
  });
  console.log('[IPC loginWithCredentials] Login successful.');
  keeper.resumeWork();
  return {
    success: true,
    buckets,
    ...(endpoint && {
      compatibleEndpoint: endpoint,
      compatibleProfile: detectCompatibleProvider(endpoint.endpoint),
    }),
  };
}

function checkEndpoint({ endpointUrl = '', forcePathStyle }: LoginCredentialsRequest): EndpointConfig {
  // Only an explicit false turns path style off: undefined !== false gives true.
  const endpoint = normalizeCompatibleEndpoint(endpointUrl, forcePathStyle !== false);
  const placeholder = unresolvedEndpointPlaceholder(endpointUrl);
  if (placeholder)
    throw new Error(`Replace the ${placeholder} placeholder in the endpoint before connecting`);
  return endpoint;
}

interface NewKeys {
  request: LoginCredentialsRequest;
  region: string;
  endpoint: EndpointConfig | undefined;
  /** Learns where the buckets are, as far as AWS tells it. */
  regions: RegionMemory;
}

/** Tries keys before the session is given up for them. */
async function checkKeys<Buckets>(
  { network }: KeySignInOptions,
  { request, region, endpoint, regions }: NewKeys,
  check: Check<Buckets>,
): Promise<Buckets> {
  const { profileName } = request;
  const client = createCompatibleS3Client({
    region,
    endpoint,
    credentials: keysOf(request),
    ...network.awsClientNetworkConfig({ endpoint: endpoint?.endpoint, profileName }),
  });
  // Must come before the check, as the listing is what the memory learns from. A compatible server
  // leaves the memory as it was created.
  if (!endpoint) regions.guide(client);
  try {
    // The await matters: without it `finally` would destroy the client while the listing is still
    // running.
    return await check(client);
  } finally {
    client.destroy();
  }
}

async function listIfOnline(client: S3Client): Promise<string[] | undefined> {
  try {
    return await listUnlessOffline(client);
  } catch (error) {
    // Refused keys and other failures still end the sign-in. Undefined means the buckets are
    // unknown, whereas an empty list means there are none.
    if (!isOffline(error)) throw error;
    return undefined;
  }
}

/** After another kind of sign-in the window signs in once more with what it knows of it, which must change nothing. */
function isEcho(
  { activeAuthMode, currentCredentials }: Readonly<Session>,
  request: LoginCredentialsRequest,
): boolean {
  // In a CLI session the keys themselves are not compared: the placeholder alone marks the echo.
  if (activeAuthMode === 'cli') return isCliManagedPlaceholder(request);
  // With SSO all three parts must match, and a missing token equals an empty one: undefined || ''
  // and '' || '' are both ''. In an access key session this is false, so even the same keys are
  // tried and installed anew.
  return (
    activeAuthMode === 'sso' &&
    currentCredentials?.accessKeyId === request.accessKeyId &&
    currentCredentials.secretAccessKey === request.secretAccessKey &&
    (currentCredentials.sessionToken || '') === (request.sessionToken || '')
  );
}

/** Not every role may list all buckets. */
async function listBucketsIfAllowed(client: S3Client): Promise<string[]> {
  try {
    return await listBucketNames(client);
  } catch (error) {
    console.warn(`[IPC loginWithCredentials] Echo ListBuckets failed (non-fatal): ${messageOf(error)}`);
    // The session was already valid before the echo, so a refused listing leaves the user signed
    // in with an empty list.
    return [];
  }
}
