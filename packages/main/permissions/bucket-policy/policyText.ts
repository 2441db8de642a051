import { messageOf } from '../../errors/messageOf.ts';
import { isFilled, requireInput } from '../../requests/inputs.ts';
import { isRecord } from '../../requests/isRecord.ts';

/** The text of a policy as the user has written it, without blanks around it. Whether its rules are right, S3 says. */
export function readPolicyText(sent: unknown): string {
  requireInput(isFilled(sent), 'policy is required.', 'InvalidParameter_Policy');
  const text = sent.trim();
  let policy: unknown;
  try {
    policy = JSON.parse(text);
  } catch (error) {
    requireInput(false, `Invalid JSON in policy: ${messageOf(error)}`, 'InvalidPolicy_JSON');
  }
  requireInput(
    isRecord(policy) && policy.Version && policy.Statement,
    "Policy must include 'Version' and 'Statement' fields.",
    'InvalidPolicy_Structure',
  );
  return text;
}
