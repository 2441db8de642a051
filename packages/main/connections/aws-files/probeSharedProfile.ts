import { GetCallerIdentityCommand, STSClient } from '@aws-sdk/client-sts';
import type { AwsCredentialIdentity } from '@aws-sdk/types';
import { messageOf } from '../../errors/messageOf.ts';
import { inspectAwsProfile } from './inspectProfile.ts';
import type { ProfileKind } from './profileLink.ts';
import { type AwsSharedFiles, loadAwsSharedFiles } from './sharedFiles.ts';
import { createSharedProfileCredentialProvider, type SharedProfileOptions } from './sharedProfile.ts';

/** How far a profile got, and whose credentials it has. The credentials themselves are not in it. */
export interface SharedProfileProbe {
  profile: string;
  kind: ProfileKind;
  ok: boolean;
  stage: 'resolve' | 'sts' | 'done';
  durationMs: number;
  credentialExpiresAt?: string;
  hasSessionToken?: boolean;
  account?: string | undefined;
  arn?: string | undefined;
  /** The clock of STS, as it sent it. */
  serverDate?: string;
  errorName?: string;
  errorMessage?: string;
}

export interface SharedProfileProbeOptions extends SharedProfileOptions {
  files?: AwsSharedFiles | undefined;
  region?: string | undefined;
  timeoutMs?: number | undefined;
}

/** Resolves a profile's credentials and asks STS whose they are. Never fails: what goes wrong is in the answer. */
export async function probeSharedProfile(
  profile: string,
  { files: given, region, timeoutMs = 30_000, ...options }: SharedProfileProbeOptions = {},
): Promise<SharedProfileProbe> {
  const startedAt = performance.now();
  const files =
    given ?? loadAwsSharedFiles({ configPath: options.configFilepath, credentialsPath: options.filepath });
  const inspection = inspectAwsProfile(files, profile);
  const probe: SharedProfileProbe = {
    profile,
    kind: inspection.kind,
    ok: false,
    stage: 'resolve',
    durationMs: 0,
  };
  const callerRegion = region || inspection.region || 'us-east-1';
  const timeout = AbortSignal.timeout(timeoutMs);
  try {
    const provider = createSharedProfileCredentialProvider(profile, options);
    // As the caller's Region and not as a setting: a profile of IAM Identity Center has one of its own to ask in.
    const resolving = provider({ callerClientConfig: { region: async () => callerRegion } });
    const credentials = await unlessTimedOut(resolving, timeout);
    if (credentials.expiration) probe.credentialExpiresAt = credentials.expiration.toISOString();
    probe.hasSessionToken = Boolean(credentials.sessionToken);
    probe.stage = 'sts';
    await identify(probe, credentials, callerRegion, options, timeout);
    probe.stage = 'done';
    probe.ok = true;
  } catch (error) {
    const { name, code } = Object(error) as { name?: string; code?: string };
    probe.errorName = name || code || 'Error';
    probe.errorMessage = messageOf(error);
  }
  probe.durationMs = Math.round(performance.now() - startedAt);
  return probe;
}

/** Settles as the work does, unless the time is up before. The work itself cannot be stopped. */
function unlessTimedOut<Result>(work: Promise<Result>, timeout: AbortSignal): Promise<Result> {
  const late = Promise.withResolvers<never>();
  timeout.addEventListener('abort', () =>
    late.reject(Object.assign(new Error('Credential resolution timed out'), { name: 'TimeoutError' })),
  );
  return Promise.race([work, late.promise]);
}

async function identify(
  probe: SharedProfileProbe,
  credentials: AwsCredentialIdentity,
  region: string,
  { clientConfig }: SharedProfileOptions,
  abortSignal: AbortSignal,
): Promise<void> {
  const sts = new STSClient({ ...clientConfig, region, credentials });
  // Beneath the client's own reading of the reply, which throws when STS answers with an error.
  sts.middlewareStack.add(
    (next) => async (args) => {
      const result = await next(args);
      const { headers } = result.response as { headers?: Record<string, string> };
      if (headers?.date) probe.serverDate = headers.date;
      return result;
    },
    { step: 'deserialize', priority: 'low' },
  );
  try {
    const { Account, Arn } = await sts.send(new GetCallerIdentityCommand(), { abortSignal });
    Object.assign(probe, { account: Account, arn: Arn });
  } finally {
    sts.destroy();
  }
}
