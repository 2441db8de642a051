import type { IAM, Tag } from '@aws-sdk/client-iam';
import type { DeployParams } from '@corvane/bridge/lambda/deployParams.ts';
import { corvaneRoleOtherFunction } from '@corvane/bridge/lambda/policy/roleOwnership.ts';
import type { DeployNames } from './deployNames.ts';
import { ifThere } from './ifThere.ts';

/** The policy that Corvane gives the roles that it makes. */
export const inlinePolicyName = 'CorvaneLambdaAccess';

/** Whether a deploy may change a role that has the name of its own: Corvane has made it, and not for another function. */
export function isManagedRole(tags: readonly Tag[], functionName: string): boolean {
  const isOwn = tags.some(({ Key, Value }) => Key === 'CreatedBy' && Value === 'Corvane');
  return isOwn && !corvaneRoleOtherFunction(tags, functionName);
}

/** AWS's own policies that the role of a function has. */
export function managedPoliciesFor({ enableXray }: DeployParams, { partition }: DeployNames): string[] {
  const policies = `arn:${partition}:iam::aws:policy`;
  return [
    `${policies}/service-role/AWSLambdaBasicExecutionRole`,
    ...(enableXray ? [`${policies}/AWSXRayDaemonWriteAccess`] : []),
  ];
}

interface RoleState {
  tags: Tag[];
  /** Missing where the role is somebody else's, too. */
  inlinePolicy: string | undefined;
  attachedPolicies: string[];
}

/** What of a role decides whether and how a deploy changes it. */
export async function readRole(iam: IAM, RoleName: string): Promise<RoleState> {
  const { Tags: tags = [] } = await iam.listRoleTags({ RoleName });
  if (!tags.some(({ Key, Value }) => Key === 'CreatedBy' && Value === 'Corvane')) {
    return { tags, inlinePolicy: undefined, attachedPolicies: [] };
  }
  const found = await ifThere(iam.getRolePolicy({ RoleName, PolicyName: inlinePolicyName }));
  const attachedPolicies: string[] = [];
  for await (const { AttachedPolicies = [] } of iam.paginateListAttachedRolePolicies({ RoleName })) {
    attachedPolicies.push(...AttachedPolicies.flatMap(({ PolicyArn }) => PolicyArn ?? []));
  }
  return {
    tags,
    inlinePolicy: found?.PolicyDocument && decodeURIComponent(found.PolicyDocument),
    attachedPolicies: attachedPolicies.sort(),
  };
}
