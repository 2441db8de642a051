import type { AuthCheck } from '@corvane/bridge/sign-in/authDoctor.ts';
import { extractAwsErrorCode } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { analyzePermissionFailure } from '../permission-analysis/analyzePermissionFailure.ts';
import type { Cause } from './cause.ts';
import { findConnectionCause, type Way } from './connectionCauses.ts';
import { findCredentialCause, type Remedy } from './credentialCauses.ts';
import { quote } from './quote.ts';

interface Circumstances {
  remedy: Remedy;
  way: Way;
  /** Keys and codes that a server may repeat. */
  hidden?: (string | undefined)[];
}

/** Why a sign-in failed, by what was said; nothing when that is too vague. */
export function findRefusalCause(words: string, { remedy, way }: Circumstances): Cause | undefined {
  return findConnectionCause(words, way) ?? findCredentialCause(words, remedy) ?? findDenial(words, way);
}

/** Explains a failure of credentials, also one without a known cause. */
export function explainRefusal(
  error: unknown,
  circumstances: Circumstances,
): Pick<AuthCheck, 'summary' | 'detail' | 'fix'> {
  const message = messageOf(error);
  const cause = findRefusalCause(`${extractAwsErrorCode(error)}: ${message}`, circumstances);
  return {
    ...(cause ?? { summary: 'The credentials do not work.', fix: circumstances.remedy.renew }),
    detail: `The answer was: “${quote(message, circumstances.hidden)}”`,
  };
}

/** Each sign-in lists the buckets, to which not everybody has the right. */
function findDenial(message: string, { awsRegion }: Way): Cause | undefined {
  const { denied, findings } = analyzePermissionFailure({
    message,
    action: 's3:ListAllMyBuckets',
    resource: 'the account',
    probes: [],
    effectiveDecision: 'unavailable',
    acceptsCharges: false,
    isAws: awsRegion !== undefined,
  });
  const [finding] = findings;
  if (!denied || !finding) return undefined;
  return { summary: `Access is denied. ${finding.title}.`, fix: finding.remediation };
}
