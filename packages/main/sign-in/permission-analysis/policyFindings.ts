/*
 * Turns the decision of a policy into a finding that says where the policy stands and whom to ask.
 * A decision comes either from the message of AWS, which makes the finding authoritative, or from
 * IAM's simulation, which makes it only likely. Both ways share `describe` for the title and the
 * advice, then add their own evidence. The caller uses the simulation only when AWS has named no
 * policy.
 */
import type { EffectiveDecision, PermissionFinding } from '@corvane/bridge/permissions/diagnosis.ts';
import type { NamedPolicy, PolicyKind } from './readDenial.ts';

/** What somebody wanted to do. */
export interface Attempt {
  /** Of IAM, such as "s3:GetObject". */
  action: string;
  /** An ARN. */
  resource: string;
}

interface Policy {
  /**
   * More than a label: `nameStatement` in `analyzePermissionFailure.ts` compares it with “Bucket
   * policy” to add the denying statement. Renaming that layer here alone would silently lose this
   * detail.
   */
  layer: string;
  /** Where it stands, and who can change it. */
  place: string;
  /**
   * Put after “Ask” in the advice, so it has to read on from there.
   */
  keeper: string;
}

const accountKeeper = 'whoever manages your AWS account';

/**
 * The keys are the kinds that `readDenial` can find in a message, so a kind added there needs an
 * entry here to compile.
 */
const policies: Record<PolicyKind, Policy> = {
  'identity-based policy': {
    layer: 'IAM policy',
    place: 'the IAM policies of your user or role',
    keeper: accountKeeper,
  },
  'resource-based policy': {
    layer: 'Bucket policy',
    place: 'the bucket’s policy',
    keeper: 'the bucket’s owner',
  },
  'permissions boundary': {
    layer: 'Permissions boundary',
    place: 'the permissions boundary of your user or role',
    keeper: accountKeeper,
  },
  'session policy': {
    layer: 'Session policy',
    place: 'the session policy of your temporary keys',
    keeper: 'whoever issues these keys',
  },
  'service control policy': {
    layer: 'Organization policy',
    place: 'the service control policies of your organization',
    keeper: 'whoever manages your organization at AWS',
  },
  'resource control policy': {
    layer: 'Organization policy',
    place: 'the resource control policies of the organization that owns the bucket',
    keeper: 'the bucket’s owner',
  },
  'VPC endpoint policy': {
    layer: 'VPC endpoint policy',
    place: 'the policy of the VPC endpoint in your network',
    keeper: 'whoever manages your network',
  },
  'role trust policy': {
    layer: 'Role trust policy',
    place: 'the trust policy of the role',
    keeper: 'whoever manages the role',
  },
};

/**
 * Stands in for the bucket's policy when the action is one of KMS, as the resource is then a key.
 */
const keyPolicy: Policy = {
  layer: 'KMS key',
  place: 'the policy of the KMS key',
  keeper: 'whoever manages that key',
};

/** What the simulation looks at. */
const simulatedPolicies: Policy = {
  layer: 'IAM policy',
  place: 'the policies that hold for your user or role',
  keeper: accountKeeper,
};

/** The cause when AWS itself names the policy that decided. */
export function findNamedPolicy({ kind, isDeny, words }: NamedPolicy, attempt: Attempt): PermissionFinding {
  const isForKey = attempt.action.startsWith('kms:');
  const policy = isForKey && kind === 'resource-based policy' ? keyPolicy : policies[kind];
  // The order of the spreads matters: for KMS, the layer and title replace those of `describe`,
  // while its advice stays. So kms:Decrypt that no identity-based policy allows is shown as “KMS
  // key”, but sends the user to whoever manages the AWS account.
  return {
    ...describe(policy, isDeny, attempt),
    ...(isForKey && { layer: keyPolicy.layer, title: 'You may not use the KMS key of these files' }),
    evidence: `AWS answered: “${words}”.`,
    authoritative: true,
  };
}

/** The likely cause when IAM's simulation has come to a denial. */
export function findSimulatedDenial(decision: EffectiveDecision, attempt: Attempt): PermissionFinding[] {
  // “allowed” and “unavailable” give no finding, which leaves the cause to the settings.
  if (decision !== 'explicitDeny' && decision !== 'implicitDeny') return [];
  return [
    {
      ...describe(simulatedPolicies, decision === 'explicitDeny', attempt),
      evidence: `IAM’s policy simulation answered “${decision}” for ${attempt.action} on ${attempt.resource}.`,
      authoritative: false,
    },
  ];
}

/**
 * An explicit Deny outweighs any Allow in IAM, so asking for another Allow would not help: the
 * advice is to find the Deny. Without one, an Allow is what is missing.
 */
function describe({ layer, place, keeper }: Policy, isDeny: boolean, { action, resource }: Attempt) {
  return {
    layer,
    severity: 'high',
    title: `${isDeny ? 'Denied' : 'Not allowed'} by ${place}`,
    remediation: isDeny
      ? `Ask ${keeper} which Deny for ${action} stands in ${place}. It has to be changed, or it sets a condition that you can meet, such as MFA or a certain network.`
      : `Ask ${keeper} to allow ${action} on ${resource} in ${place}.`,
  } as const;
}
