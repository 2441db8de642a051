import type { PermissionDiagnosis, PermissionFinding } from '@corvane/bridge/permissions/diagnosis.ts';
import { type Attempt, findNamedPolicy, findSimulatedDenial } from './policyFindings.ts';
import { readDenial } from './readDenial.ts';
import { findDenyingStatement, findSettings, suspectCharges } from './settingFindings.ts';

/** A refused request, with what could be found out about it. */
export interface PermissionFailure
  extends Pick<PermissionDiagnosis, 'action' | 'resource' | 'probes' | 'effectiveDecision' | 'identityArn'> {
  /** What the user was told. */
  message: string;
  /** Whether the user has agreed to pay for requests to this bucket. */
  acceptsCharges: boolean;
  /** Whether AWS has refused, not a compatible server. */
  isAws: boolean;
}

const limitations = [
  'Where IAM’s policy simulation has answered, it did not know the circumstances of the real request, such as its network and MFA. It also leaves out the policies of the bucket, its KMS key, your session and VPC endpoints.',
  'Only the bucket’s own settings were read. Those of its whole account, and policies that you may not see, can deny access as well.',
];

/** Explains why a request was denied. Nothing is asked or changed for it. */
export function analyzePermissionFailure(failure: PermissionFailure): PermissionDiagnosis {
  const { message, acceptsCharges, isAws, ...found } = failure;
  const { words, policy, ...denied } = readDenial(message);
  const isDenied = /access.?denied|not authorized|forbidden|403/i.test(words);
  const attempt = { action: denied.action ?? found.action, resource: denied.resource ?? found.resource };
  // The simulation says nothing of another right than it was asked for.
  const decision = attempt.action === found.action ? found.effectiveDecision : 'unavailable';
  const facts = { words, action: attempt.action, probes: found.probes, acceptsCharges };
  const likely = policy
    ? [nameStatement(findNamedPolicy(policy, attempt), facts)]
    : [...findSimulatedDenial(decision, attempt), ...findSettings(facts)];
  // Beside what AWS itself has said, guesses would only mislead.
  const confirmed = likely.filter(({ authoritative }) => authoritative);
  const otherwise = isDenied
    ? [describeUnknown(isAws, decision, attempt), ...suspectCharges(facts)]
    : [noDenial];
  const findings = [confirmed, likely].find(({ length }) => length > 0) ?? otherwise;
  return { ...found, denied: isDenied, findings, limitations };
}

/** Where the bucket's policy denies and can be read, nobody need be asked which statement that is. */
function nameStatement(
  finding: PermissionFinding,
  facts: Parameters<typeof findDenyingStatement>[0],
): PermissionFinding {
  const found = finding.layer === 'Bucket policy' ? findDenyingStatement(facts) : undefined;
  if (!found) return finding;
  const { evidence, remediation } = found;
  return { ...finding, evidence: `${finding.evidence} ${evidence}`, remediation };
}

const unknown = { layer: 'unknown', severity: 'medium', authoritative: false } as const;

const noDenial: PermissionFinding = {
  ...unknown,
  title: 'This does not look like a missing right',
  evidence: 'The message does not say that access was denied.',
  remediation: 'Run Auth Doctor, which examines your sign-in and the way to the server.',
  help: 'auth-doctor',
};

function describeUnknown(
  isAws: boolean,
  decision: PermissionDiagnosis['effectiveDecision'],
  { action, resource }: Attempt,
): PermissionFinding {
  if (decision === 'allowed') {
    return {
      ...unknown,
      title: 'Something beside your own policies denies this',
      evidence: `IAM’s policy simulation allows ${action} on ${resource}.`,
      remediation: `Ask the bucket’s owner whether the bucket’s policy denies ${action} to you, or lacks an Allow for your account.`,
    };
  }
  return {
    ...unknown,
    title: `${isAws ? 'AWS' : 'The server'} did not identify the denying policy layer`,
    evidence: 'The answer names no policy, and none of the settings that could be read explains it.',
    remediation: `Ask whoever manages ${resource} to allow you ${action} on it.`,
  };
}
