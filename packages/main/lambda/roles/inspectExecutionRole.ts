/*
 * Checks step by step that an existing role can serve as a Lambda execution role, and gives back
 * both IAM's record of it and the parts of its ARN. Partition and account can be told from the ARN
 * alone, so they are checked before the one call to IAM. Existence, the exact ARN and the trust
 * policy are checked on the reply. The first check that fails ends the work with an error.
 */
import type { IAM, Role } from '@aws-sdk/client-iam';
import {
  type ParsedRole,
  parseExecutionRoleArn,
  trustPolicyAllowsLambda,
} from '@corvane/bridge/lambda/policy/executionRole.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import { partitionOf } from '../../s3/partitionOf.ts';
import { isAccessDenied } from './accessDenied.ts';

interface InspectedRole {
  role: Role & { Arn: string };
  parsed: ParsedRole;
}

/** Looks at the role that the user has chosen. Fails, with what they can do, where the function cannot run as it. */
export async function inspectExistingExecutionRole(
  iam: Pick<IAM, 'getRole'>,
  roleArn: string,
  { accountId, region }: { accountId: string; region: string },
): Promise<InspectedRole> {
  const answer = parseExecutionRoleArn(roleArn);
  if (!answer.ok) throw new Error(answer.error);
  const parsed = answer.role;
  const { arn, partition, roleName } = parsed;
  const regionPartition = partitionOf(region);
  if (partition !== regionPartition) {
    throw new Error(
      `Execution role ${arn} is in the ${partition} partition, but ${region} is in ${regionPartition}. Choose a role from this partition.`,
    );
  }
  if (parsed.accountId !== accountId) {
    throw new Error(
      `Execution role ${arn} belongs to account ${parsed.accountId}, but you are deploying to account ${accountId}. Lambda can only use an execution role from the same account; choose a role in ${accountId}.`,
    );
  }

  const missing = `Execution role ${roleName} was not found in account ${accountId}. It may have been deleted; choose another role.`;
  // The call takes only the name, so IAM looks in the account of the client's credentials. Errors
  // other than a missing role or a denial are thrown on unchanged.
  const { Role: role } = await iam.getRole({ RoleName: roleName }).catch((error) => {
    if (hasCode(error, 'NoSuchEntityException', 'NoSuchEntity')) throw new Error(missing);
    if (isAccessDenied(error)) {
      throw new Error(
        `Corvane could not read execution role ${roleName} (iam:GetRole was denied). Corvane must confirm the role exists and trusts Lambda before using it.`,
      );
    }
    throw error;
  });
  if (!role?.Arn) throw new Error(missing);
  // IAM finds a role by its name, wherever it is.
  if (role.Arn !== arn) {
    // An ARN that ends in role/app gets here if the role app lies under the path /team/.
    throw new Error(`Role ${roleName} exists as ${role.Arn}, not ${arn}. Check the role path in the ARN.`);
  }
  if (!trustPolicyAllowsLambda(role.AssumeRolePolicyDocument)) {
    throw new Error(
      `Role ${roleName} does not trust lambda.amazonaws.com to assume it (sts:AssumeRole), so Lambda cannot use it as an execution role. Choose a Lambda execution role or create a new one.`,
    );
  }
  // Arn is set again because the check above narrows role.Arn, but not the type of role.
  return { role: { ...role, Arn: role.Arn }, parsed };
}
