/*
 * Decides which execution role the function gets and how far the deploy may touch it. There are
 * four outcomes: a role chosen by the user, a new role, a role of the expected name that Corvane
 * manages, and one of that name that it does not. Only a new or managed role gets policies; for
 * the other two, the permissions are merely listed as requirements. Every outcome has the same
 * shape, so readDeploymentReview can merge it without knowing which it was.
 */
import type { Role } from '@aws-sdk/client-iam';
import type { DeploymentPlan, DeploymentReview } from '@corvane/bridge/lambda/deploymentReview.ts';
import { trustPolicyAllowsLambda } from '@corvane/bridge/lambda/policy/executionRole.ts';
import {
  corvaneRoleOtherFunction,
  otherFunctionRoleWarning,
} from '@corvane/bridge/lambda/policy/roleOwnership.ts';
import { checkExecutionRolePermissions } from '../../roles/checkRolePermissions.ts';
import { inspectExistingExecutionRole } from '../../roles/inspectExecutionRole.ts';
import { executionRoleRequirements } from '../../roles/roleRequirements.ts';
import { withKeptSettings } from '../existingFunction.ts';
import { isManagedRole, managedPoliciesFor, readRole } from '../roleOfDeploy.ts';
import type { ReviewOptions, ReviewState } from './reviewState.ts';

interface RoleReview {
  told: DeploymentReview['role'];
  plan: Pick<
    DeploymentPlan,
    'roleName' | 'roleArn' | 'roleRequirements' | 'roleAction' | 'inlinePolicyAction' | 'managedPolicies'
  >;
  /**
   * One sentence for the plan's rollback list. It has to agree with roleAction, as it tells what a
   * failed deploy would undo.
   */
  rollback: string;
  warnings: string[];
  blockers: string[];
  /**
   * The role as it was read, for the digest. Null stands for no role, so one that appears under
   * this name later changes the digest.
   */
  snapshot: unknown;
}

/** Tells which role the function gets, and what becomes of it. */
export async function reviewRole(
  state: ReviewState,
  found: Role | undefined,
  options: ReviewOptions,
): Promise<RoleReview> {
  // The user's choice comes first. In that case readDeploymentReview has not looked for a role by
  // name, so found is undefined and must not be read as a role still to be created.
  if (state.params.existingRoleArn !== undefined) {
    return await reviewChosenRole(state, state.params.existingRoleArn, options);
  }
  if (found) return await reviewFoundRole(state, found);
  const { params, names } = state;
  return {
    told: { exists: false, action: 'create', trustsLambda: true },
    plan: {
      roleName: names.role.name,
      roleAction: 'create role',
      inlinePolicyAction: 'apply',
      managedPolicies: managedPoliciesFor(params, names),
    },
    rollback: 'Remove created role policies and role',
    warnings: [],
    blockers: [],
    snapshot: null,
  };
}

async function reviewChosenRole(
  { params, clients, names, existing }: ReviewState,
  existingRoleArn: string,
  { checkRolePermissions = true }: ReviewOptions,
): Promise<RoleReview> {
  const { accountId } = names;
  const place = { accountId, region: params.region };
  // Runs before the permission check, which needs the ARN of the role that was found. The result
  // reports trustsLambda as true without testing it again, so it relies on this inspection to
  // reject a role that Lambda cannot assume.
  const { role, parsed } = await inspectExistingExecutionRole(clients.iam, existingRoleArn, place);
  const requirements = executionRoleRequirements(withKeptSettings(params, existing), accountId);
  // Null means that the check was switched off, not that it passed. No warnings come from it then,
  // but the requirements are still told.
  const permissionCheck = checkRolePermissions
    ? await checkExecutionRolePermissions(clients.iam, role.Arn, requirements)
    : null;
  const { roleName } = parsed;
  // The tags may name another function that the role was made for. This is worth a warning but
  // does not block, since the role is not changed.
  const otherFunction = corvaneRoleOtherFunction(role.Tags, params.functionName);
  return {
    told: {
      exists: true,
      action: 'reuse',
      arn: role.Arn,
      trustsLambda: true,
      source: 'existing',
      label: 'Reuse existing (no changes)',
      ...(otherFunction && { otherFunction }),
      requirements,
      permissionCheck,
    },
    plan: {
      roleName,
      roleArn: role.Arn,
      roleRequirements: requirements,
      roleAction: 'reuse existing role (no changes)',
      inlinePolicyAction: 'requirements only',
      managedPolicies: [],
    },
    rollback: 'Leave the existing role unchanged (Corvane never modifies, detaches or deletes it)',
    warnings: [
      `Uses existing role ${role.Arn} without changes: Corvane does not attach, put, detach or delete any policy on it, and rollback leaves it unchanged. The permissions below are what the function needs.`,
      ...(otherFunction ? [otherFunctionRoleWarning(roleName, otherFunction)] : []),
      ...(permissionCheck?.warnings ?? []),
    ],
    blockers: [],
    snapshot: stateOf(role),
  };
}

/** A role that has the name of the function's own. */
async function reviewFoundRole({ params, clients, names }: ReviewState, role: Role): Promise<RoleReview> {
  const { name: roleName } = names.role;
  const { tags, inlinePolicy, attachedPolicies } = await readRole(clients.iam, roleName);
  // A trust policy without Lambda becomes a blocker instead of an error, so that the user still
  // sees the rest of the review. It applies to managed and external roles alike.
  const trustsLambda = trustPolicyAllowsLambda(role.AssumeRolePolicyDocument);
  const told = { exists: true, action: 'reuse' as const, arn: role.Arn, trustsLambda };
  const blockers = trustsLambda
    ? []
    : [
        `Role ${roleName} does not let Lambda assume it. Change its trust policy, or choose another role name.`,
      ];
  // Tags and policies are included, so that a policy edited between two reviews changes the digest
  // even if the role itself stays the same.
  const snapshot = { ...stateOf(role), tags, inlinePolicy, attachedPolicies };

  // The name alone does not make a role Corvane's: without the tags for this function it is left
  // as it is. Its policies are not compared with the requirements here, hence the general warning
  // and the one about X-Ray.
  if (!isManagedRole(tags, params.functionName)) {
    const otherFunction = corvaneRoleOtherFunction(tags, params.functionName);
    return {
      told,
      plan: {
        roleName,
        roleAction: 'reuse unchanged external role',
        inlinePolicyAction: 'requirements only',
        managedPolicies: [],
      },
      rollback: 'Leave the external role unchanged',
      warnings: [
        ...(otherFunction ? [otherFunctionRoleWarning(roleName, otherFunction)] : []),
        'Externally managed role: proposed permissions below are requirements; its policies will not be changed.',
        ...(params.enableXray
          ? [
              'Active X-Ray tracing is enabled: the external role must allow xray:PutTraceSegments and xray:PutTelemetryRecords.',
            ]
          : []),
      ],
      blockers,
      snapshot,
    };
  }
  // Only policies that are not attached yet are planned, so that rollback speaks of nothing that
  // was there before. If the X-Ray policy is attached already, the list lacks it and the rollback
  // text does not mention detaching it.
  const managedPolicies = managedPoliciesFor(params, names).filter((arn) => !attachedPolicies.includes(arn));
  // Compared by its ending, because the start of the ARN differs between partitions, such as
  // arn:aws and arn:aws-cn.
  const attachesXray = managedPolicies.some((arn) => arn.endsWith('/AWSXRayDaemonWriteAccess'));
  return {
    told,
    plan: {
      roleName,
      roleAction: 'update Corvane inline policy',
      inlinePolicyAction: 'apply',
      managedPolicies,
    },
    rollback: `Restore previous Corvane inline policy${attachesXray ? ' and detach the X-Ray policy attached for tracing' : ''}`,
    warnings: [],
    blockers,
    snapshot,
  };
}

/** All of a role that only a change makes another: each use of it is noted there. */
function stateOf({ RoleLastUsed, ...role }: Role) {
  return role;
}
