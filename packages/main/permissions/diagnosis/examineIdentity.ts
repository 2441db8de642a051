import {
  type ContextEntry,
  GetRoleCommand,
  IAMClient,
  SimulatePrincipalPolicyCommand,
} from '@aws-sdk/client-iam';
import type { S3Client } from '@aws-sdk/client-s3';
import type {
  EffectiveDecision,
  PermissionDiagnosis,
  PermissionProbe,
} from '@corvane/bridge/permissions/diagnosis.ts';
import { askCallerIdentity, awsClientSettings, endWithRequest } from '../../connections/index.ts';
import type { PermissionsServices } from '../services.ts';
import { askSoon, failedProbe } from './probe.ts';

type ClientSettings = Awaited<ReturnType<typeof awsClientSettings>>;

interface Attempt extends Pick<PermissionDiagnosis, 'action' | 'resource'> {
  /** The prefix of the folder that was to be listed; empty for a bucket's root and for all else. */
  folder: string;
}

/** Whom AWS takes the session for, and what the policies of that user or role say. */
interface IdentityFacts extends Pick<PermissionDiagnosis, 'identityArn' | 'effectiveDecision'> {
  /** Why something of it is not known. */
  probe?: PermissionProbe;
}

/** Lets IAM simulate what was denied. A compatible server has its own keys, which AWS must never get. */
export async function examineIdentity(
  services: PermissionsServices,
  getClient: () => S3Client,
  attempt: Attempt,
): Promise<IdentityFacts> {
  const name = 'IAM policy simulation';
  let identityArn: string | undefined;
  const without = (probe: PermissionProbe) => ({
    identityArn,
    effectiveDecision: 'unavailable' as const,
    probe,
  });
  try {
    // Fails once somebody else has signed in.
    if (getClient().config.isCustomEndpoint) {
      const detail =
        'Your identity and its policies were not examined. Only AWS could do so, and your keys for this server are never sent there.';
      return without({ name, status: 'unavailable', detail });
    }
    const settings = await awsClientSettings(services);
    const { Arn = '' } = await askSoon((patience) => askCallerIdentity(settings, patience));
    identityArn = Arn;
    if (!/:user\/|:assumed-role\//.test(identityArn)) {
      const detail = 'IAM simulates the policies of users and roles only, and you are signed in as neither.';
      return without({ name, status: 'unavailable', detail });
    }
    return { identityArn, effectiveDecision: await simulate(settings, identityArn, attempt) };
  } catch (error) {
    return without(failedProbe(name, error, 'Simulation unavailable'));
  }
}

async function simulate(
  settings: ClientSettings,
  identityArn: string,
  { action, resource, folder }: Attempt,
): Promise<EffectiveDecision> {
  const iam = endWithRequest(new IAMClient(settings));
  try {
    const simulation = new SimulatePrincipalPolicyCommand({
      PolicySourceArn: await policySource(iam, identityArn),
      ActionNames: [action],
      ResourceArns: [resource],
      // Many policies let users into their own folders only.
      ...(folder && {
        ContextEntries: [contextEntry('s3:prefix', folder), contextEntry('s3:delimiter', '/')],
      }),
    });
    const { EvaluationResults } = await askSoon((patience) => iam.send(simulation, patience));
    return EvaluationResults?.[0]?.EvalDecision ?? 'unavailable';
  } finally {
    iam.destroy();
  }
}

function contextEntry(ContextKeyName: string, value: string): ContextEntry {
  return { ContextKeyName, ContextKeyType: 'string', ContextKeyValues: [value] };
}

/** The user or role whose policies hold. The ARN of a role's session lacks the role's path, which only IAM knows. */
async function policySource(iam: IAMClient, identityArn: string): Promise<string | undefined> {
  const [, RoleName] = /:assumed-role\/([^/]+)/.exec(identityArn) ?? [];
  if (!RoleName) return identityArn;
  const { Role } = await askSoon((patience) => iam.send(new GetRoleCommand({ RoleName }), patience));
  return Role?.Arn;
}
