/*
 * Decides whether a role may be deleted together with its function, by asking Lambda which role
 * the function runs as and IAM how the role is tagged. It changes nothing, and `undefined` is the
 * one answer that lets the role go. The checks run from the function's own evidence to the role's
 * name and tags, and a lookup that fails ends in keeping the role.
 */
import type { IAM, Tag } from '@aws-sdk/client-iam';
import type { Lambda } from '@aws-sdk/client-lambda';
import type { CleanupAsked } from '@corvane/bridge/lambda/cleanup.ts';
import {
  corvaneRoleNamesForFunction,
  corvaneRoleOtherFunction,
  redeployRoleMode,
} from '@corvane/bridge/lambda/policy/roleOwnership.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { ifThere } from '../deploy/ifThere.ts';

/** Why a role stays; nothing when it goes with its function. */
interface RetainedRole {
  reason: string;
  /** Whose role it is could not be found out. */
  isUnconfirmed?: boolean;
}

/** Finds out, before anything is removed, whether Corvane made a role for this function alone. */
export async function decideRole(
  { lambda, iam }: { lambda: Lambda; iam: IAM },
  { functionName, bucketName }: CleanupAsked,
  roleName: string,
): Promise<RetainedRole | undefined> {
  const isForeign = {
    reason: `${roleName} is not a role Corvane created for ${functionName}; it was left unchanged`,
  };
  const isNamedSo = corvaneRoleNamesForFunction(functionName).includes(roleName);
  try {
    const found = await ifThere(lambda.getFunction({ FunctionName: functionName }));
    const roleArn = found?.Configuration?.Role;
    // The name is the last part of the ARN, also where the role has a path: `role/team/worker`
    // gives `worker`.
    const used = roleArn?.split('/').at(-1);
    if (found?.Tags?.CorvaneExecutionRole === 'existing') {
      return {
        reason:
          'The function uses an existing execution role that Corvane did not create; the role was left unchanged',
      };
    }
    // This has to come before the comparison of names, which would otherwise take an unreadable
    // role for a different one.
    if (found && !used) {
      const reason = 'Could not confirm which role the function uses; the role was retained';
      return { reason, isUnconfirmed: true };
    }
    if (found && used !== roleName) {
      return { reason: `The function runs as role ${used}, not ${roleName}; ${roleName} was left unchanged` };
    }
    // Without the function no ARN can link it to the role, so the name has to.
    if (!found && !isNamedSo) return isForeign;
    const roleTags: Tag[] = (await ifThere(iam.listRoleTags({ RoleName: roleName })))?.Tags ?? [];
    // Another function may have got a role of this name.
    if (corvaneRoleOtherFunction(roleTags, functionName)) return isForeign;
    const tags = found?.Tags;
    // An empty set of tags still counts as known, because `{}` is truthy; only missing tags do
    // not.
    const mode = redeployRoleMode({ functionName, roleArn, tags, roleTags, bucketName, tagsKnown: !!tags });
    return isNamedSo || mode === 'create' ? undefined : isForeign;
  } catch (error) {
    const reason = `Could not confirm which role the function uses (${messageOf(error)}); the role was retained`;
    return { reason, isUnconfirmed: true };
  }
}
