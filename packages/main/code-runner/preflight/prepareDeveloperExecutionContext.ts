import { GetCallerIdentityCommand, GetSessionTokenCommand, STSClient } from '@aws-sdk/client-sts';
import { type AwsServices, awsClientSettings, type S3ClientManager } from '../../connections/index.ts';
import { extractAwsErrorCode } from '../../errors/awsErrors.ts';
import type { RunCredentials } from '../execution.ts';

/** As whom something runs. */
export interface DeveloperExecutionContext {
  identity: { account: string; arn: string };
  /** The only ones that the run gets. */
  credentials: RunCredentials;
  /** How they were obtained, for the user. */
  credentialSummary: string;
  /** When they end, in milliseconds, where that is known. */
  expiresAt?: number | undefined;
}

export interface PreflightServices extends Pick<AwsServices, 'session' | 'network' | 'cliLogins'> {
  clients: Pick<S3ClientManager, 'getEndpointConfig' | 'getCredentialsExpiresAt'>;
}

/** For both questions to AWS STS together, in milliseconds. */
const timeLimit = 10_000;
/** How long a session of a run's own lasts, in seconds. */
const sessionLength = 900;

/**
 * Finds out from AWS STS whose keys the session signs with, and takes a short-lived session in place of lasting keys. Fails
 * with a sentence for the user.
 */
export async function prepareDeveloperExecutionContext(
  services: PreflightServices,
  region: string,
  signal: AbortSignal,
): Promise<DeveloperExecutionContext> {
  const { session, clients } = services;
  if (!session.currentCredentials) throw new Error('No active AWS credentials are available.');
  if (clients.getEndpointConfig()) {
    throw new Error('Code and AWS CLI commands run in AWS accounts, not on S3-compatible storage.');
  }
  const settings = await awsClientSettings(services);
  const { AWS_ENDPOINT_URL_STS, AWS_ENDPOINT_URL } = process.env;
  const endpoint = AWS_ENDPOINT_URL_STS || AWS_ENDPOINT_URL;
  // The run knows nothing of an endpoint in the user's AWS configuration, so the answer must not come from there.
  const sts = new STSClient({
    ...settings,
    region,
    ignoreConfiguredEndpointUrls: true,
    ...(endpoint && { endpoint }),
  });
  const timeOut = AbortSignal.timeout(timeLimit);
  const abortSignal = AbortSignal.any([signal, timeOut]);
  try {
    const identity = await askIdentity(sts, abortSignal).catch((error) => {
      throw timeOut.aborted ? new Error('AWS STS did not answer within 10 seconds.') : error;
    });
    const context = { identity, credentials: { ...settings.credentials, region } };
    if (settings.credentials.sessionToken) {
      const expiresAt = clients.getCredentialsExpiresAt() || undefined;
      return { ...context, credentialSummary: 'the active temporary AWS session', expiresAt };
    }
    if (session.activeAuthMode === 'cli') {
      return { ...context, credentialSummary: 'the isolated AWS CLI credential provider' };
    }
    const derived = await deriveSession(sts, abortSignal);
    if (derived) return { ...context, ...derived, credentials: { ...derived.credentials, region } };
    return {
      ...context,
      credentialSummary:
        'the active credentials (STS session derivation was unavailable; treat executed source as fully trusted)',
    };
  } finally {
    sts.destroy();
  }
}

async function askIdentity(
  sts: STSClient,
  abortSignal: AbortSignal,
): Promise<DeveloperExecutionContext['identity']> {
  const { Account: account, Arn: arn } = await sts.send(new GetCallerIdentityCommand(), { abortSignal });
  if (!account || !arn) {
    throw new Error('AWS STS did not return a complete account and principal identity.');
  }
  return { account, arn };
}

/** Nothing where AWS gives none: not everybody may ask for one. */
async function deriveSession(sts: STSClient, abortSignal: AbortSignal) {
  const command = new GetSessionTokenCommand({ DurationSeconds: sessionLength });
  const reply = await sts.send(command, { abortSignal }).catch((error) => {
    console.warn(
      '[developer execution] Could not derive a short-lived STS session; using the reviewed active credentials',
      { name: error.name, code: extractAwsErrorCode(error) },
    );
  });
  const { AccessKeyId, SecretAccessKey, SessionToken, Expiration } = reply?.Credentials ?? {};
  if (!AccessKeyId || !SecretAccessKey || !SessionToken) return undefined;
  return {
    credentials: { accessKeyId: AccessKeyId, secretAccessKey: SecretAccessKey, sessionToken: SessionToken },
    credentialSummary: `a request-scoped STS session expiring ${Expiration?.toISOString() ?? 'within 15 minutes'}`,
    expiresAt: Expiration?.getTime() ?? Date.now() + sessionLength * 1000,
  };
}
