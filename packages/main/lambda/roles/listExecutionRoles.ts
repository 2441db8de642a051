import type { IAM } from '@aws-sdk/client-iam';
import type { ExecutionRole } from '@corvane/bridge/lambda/executionRoles.ts';
import { trustPolicyAllowsLambda } from '@corvane/bridge/lambda/policy/executionRole.ts';

/** Of 100 roles each, so that very large accounts answer in time, too. */
const MAX_ROLE_PAGES = 50;

/** Lists the roles that functions can run as. `truncated` where the account has more roles than were looked at. */
export async function listLambdaExecutionRoles(
  iam: IAM,
): Promise<{ roles: ExecutionRole[]; truncated: boolean }> {
  const roles: ExecutionRole[] = [];
  let Marker: string | undefined;
  for (let page = 0; page < MAX_ROLE_PAGES; page++) {
    const reply = await iam.listRoles({ MaxItems: 100, Marker });
    for (const role of reply.Roles ?? []) {
      const { RoleName: roleName, Arn: roleArn, Path: path = '/', Description: description } = role;
      if (roleName && roleArn && trustPolicyAllowsLambda(role.AssumeRolePolicyDocument))
        roles.push({ roleName, roleArn, path, ...(description && { description }) });
    }
    Marker = reply.IsTruncated ? reply.Marker : undefined;
    if (!Marker) break;
  }
  return {
    roles: roles.sort((one, other) => one.roleName.localeCompare(other.roleName)),
    truncated: !!Marker,
  };
}
