/*
 * Settles which IAM role the function runs as and records its ARN and name in run.made for the
 * steps after it. A role chosen by the user is inspected and left alone, one found earlier is
 * brought up to date if its tags show that it is managed for this function, and otherwise a new
 * one is made. Policy changes and the creation go through run.change with an undo for each, so a
 * rollback can take them back one by one. Tagging an older role is the exception: it has no undo,
 * and its failure is only a warning.
 */
import type { Tag } from '@aws-sdk/client-iam';
import type { DeploymentPermissions } from '@corvane/bridge/lambda/policy/executionPolicy.ts';
import {
  corvaneRoleOtherFunction,
  corvaneRoleOwnedByFunction,
} from '@corvane/bridge/lambda/policy/roleOwnership.ts';
import { messageOf } from '../../../errors/messageOf.ts';
import { isSamePolicy } from '../../../s3/settings/isSamePolicy.ts';
import { inspectExistingExecutionRole } from '../../roles/inspectExecutionRole.ts';
import type { DeployRun, UndoAction } from '../deployRun.ts';
import { ifThere } from '../ifThere.ts';
import { inlinePolicyName, isManagedRole, managedPoliciesFor, readRole } from '../roleOfDeploy.ts';

/**
 * Lets the Lambda service, and no other principal, assume the role.
 */
const trustPolicy = JSON.stringify({
  Version: '2012-10-17',
  Statement: [{ Effect: 'Allow', Principal: { Service: 'lambda.amazonaws.com' }, Action: 'sts:AssumeRole' }],
});

/** Finds or makes the role that the function runs as. `reuseRoleArn` is the one that the review has found. */
export async function deployRole(
  run: DeployRun,
  permissions: DeploymentPermissions,
  reuseRoleArn: string | undefined,
): Promise<void> {
  const { params, made, names } = run;
  run.step('role', 'in_progress');
  // The user's choice is tested first, so it wins even when a reusable role was found.
  if (params.existingRoleArn !== undefined) {
    await useChosenRole(run, params.existingRoleArn, reuseRoleArn);
    run.step('role', 'completed', `Using existing role ${made.roleName} (unchanged)`);
  } else if (reuseRoleArn) {
    made.roleArn = reuseRoleArn;
    // The name is what follows the last slash, because a role ARN may hold a path:
    // `role/team/thumbs` gives `thumbs`.
    made.roleName = reuseRoleArn.slice(reuseRoleArn.lastIndexOf('/') + 1);
    await useFoundRole(run, made.roleName, permissions);
    run.step('role', 'completed', `Using ${made.roleName}`);
  } else {
    made.roleName = names.role.name;
    await createRole(run, permissions);
    run.step('role', 'completed', `Created ${made.roleName}`);
  }
}

async function useChosenRole(
  run: DeployRun,
  existingRoleArn: string,
  reuseRoleArn: string | undefined,
): Promise<void> {
  // With no role from the review there is nothing to compare, and the check passes. Only the
  // user's ARN is trimmed, as it may have been typed with spaces around it.
  if (reuseRoleArn && reuseRoleArn !== existingRoleArn.trim()) {
    throw new Error(
      'The execution role changed after the review. Refresh preflight and confirm the role again.',
    );
  }
  const { accountId } = run.names;
  const place = { accountId, region: run.params.region };
  const { role, parsed } = await inspectExistingExecutionRole(run.clients.iam, existingRoleArn, place);
  // Recorded only once the inspection has returned, so a role that it rejects never reaches the
  // function's settings.
  run.made.roleArn = role.Arn;
  run.made.roleName = parsed.roleName;
  run.log(`Using existing role ${parsed.roleName} without changes`);
}

async function useFoundRole(
  run: DeployRun,
  roleName: string,
  { policy }: DeploymentPermissions,
): Promise<void> {
  const { params, names } = run;
  const { tags, inlinePolicy, attachedPolicies } = await readRole(run.clients.iam, roleName);
  // The permissions of a role that is not managed for this function are not touched. The user gets
  // a list of what it must allow, and the deploy goes on.
  if (!isManagedRole(tags, params.functionName)) {
    const other = corvaneRoleOtherFunction(tags, params.functionName);
    const reason = other ? `was created by Corvane for function ${other}` : 'was not created by Corvane';
    // Action may be one string or a list, and flatMap handles both: 'a' and ['b', 'c'] become 'a,
    // b, c'.
    const actions = policy.Statement.flatMap(({ Action }) => Action).join(', ');
    const tracing = params.enableXray
      ? ', plus xray:PutTraceSegments and xray:PutTelemetryRecords for active tracing'
      : '';
    run.warnings.push(
      `Role ${roleName} ${reason}, so its permissions were left unchanged. Make sure it allows: ${actions}${tracing}.`,
    );
    run.log(`Using existing role ${roleName} without changing its permissions`);
    return;
  }

  // The policy read above is kept for the undo. If the role had none, `before` is undefined and
  // the undo deletes the new one.
  await putInlinePolicy(run, roleName, policy, {
    label: `restore ${inlinePolicyName} on ${roleName}`,
    before: inlinePolicy,
  });
  // A deploy that was broken off may have made the role and not attached them all.
  for (const arn of managedPoliciesFor(params, names).filter((each) => !attachedPolicies.includes(each))) {
    // Only missing policies get here, so a rollback never detaches one that the role had before
    // the deploy.
    await attachPolicy(run, roleName, arn);
    if (arn.endsWith('AWSXRayDaemonWriteAccess')) {
      run.log(`Attached X-Ray write access to ${roleName} for active tracing`);
    }
  }
  run.log(`Updated permissions on existing role ${roleName}`);
  // Comes last, so a role is claimed only after its permissions have been brought up to date.
  await claimLegacyRole(run, roleName, tags);
}

/** A role of an earlier release does not say yet whose it is. */
async function claimLegacyRole(run: DeployRun, roleName: string, roleTags: Tag[]): Promise<void> {
  const { functionName, bucketName } = run.params;
  const isNamed = roleTags.some(({ Key }) => Key === 'CorvaneFunction');
  // A role that already names a function is not claimed again, and one whose tags do not show that
  // it belongs to this function and bucket stays untagged.
  if (isNamed || !corvaneRoleOwnedByFunction({ functionName, bucketName, roleTags })) return;
  try {
    const Tags = [{ Key: 'CorvaneFunction', Value: functionName }];
    await run.clients.iam.tagRole({ RoleName: roleName, Tags });
  } catch (error) {
    run.warnings.push(
      `Could not tag role ${roleName} with CorvaneFunction=${functionName} (${messageOf(error)}); the deploy continued.`,
    );
  }
}

async function createRole(run: DeployRun, { policy, accessLevel }: DeploymentPermissions): Promise<void> {
  const { params, names, made } = run;
  const { functionName, bucketName } = params;
  const RoleName = names.role.name;
  const Tags = [
    { Key: 'CreatedBy', Value: 'Corvane' },
    { Key: 'S3Bucket', Value: bucketName },
    { Key: 'CorvaneFunction', Value: functionName },
  ];
  // There was none when the deploy began, but somebody else may have made one since.
  const find = async () => {
    // A role without tags gives an empty list, so it is not taken for a managed one.
    const found = await ifThere(run.clients.iam.getRole({ RoleName }));
    return isManagedRole(found?.Role?.Tags ?? [], functionName) ? found : undefined;
  };
  const { Role: role } = await run.change({
    send: () =>
      run.clients.iam.createRole({
        RoleName,
        AssumeRolePolicyDocument: trustPolicy,
        Description: `Execution role for ${functionName}`,
        Tags,
      }),
    find,
    undo: (created) =>
      ofRole(run, `delete role ${RoleName}`, async () => {
        // As for the function, a role not known to be created here is deleted only if its tags
        // show that it is managed for this function. IAM refuses to delete a role that still has
        // policies, so those added below have to be gone before this runs.
        if (created || (await find())) await ifThere(run.clients.iam.deleteRole({ RoleName }));
      }),
  });
  // Set as soon as the role exists, even if the check of the ARN below fails.
  run.hasCreatedRole = true;
  if (!role?.Arn) throw new Error('Failed to create IAM role');
  made.roleArn = role.Arn;

  // Each policy is a change of its own, so a failure halfway leaves an undo for just those that
  // were attached.
  for (const arn of managedPoliciesFor(params, names)) await attachPolicy(run, RoleName, arn);
  await putInlinePolicy(run, RoleName, policy, { label: `delete ${inlinePolicyName}`, before: undefined });
  const access = accessLevel === 'read-write' ? 'read/write' : 'read-only';
  run.log(`Created role ${RoleName} (${access} access to ${bucketName})`);
}

async function attachPolicy(run: DeployRun, RoleName: string, PolicyArn: string): Promise<void> {
  const detach = () => ifThere(run.clients.iam.detachRolePolicy({ RoleName, PolicyArn }));
  await run.change({
    send: () => run.clients.iam.attachRolePolicy({ RoleName, PolicyArn }),
    undo: () => ofRole(run, `detach ${PolicyArn}`, detach),
  });
}

async function putInlinePolicy(
  run: DeployRun,
  RoleName: string,
  policy: object,
  { label, before }: { label: string; before: string | undefined },
): Promise<void> {
  const which = { RoleName, PolicyName: inlinePolicyName };
  const PolicyDocument = JSON.stringify(policy);
  // An unchanged policy is not written, and so leaves no undo either.
  if (before !== undefined && isSamePolicy(before, PolicyDocument)) return;
  // Puts back the exact text that was read, or deletes the policy where there was none.
  const restore = () =>
    before === undefined
      ? ifThere(run.clients.iam.deleteRolePolicy(which))
      : run.clients.iam.putRolePolicy({ ...which, PolicyDocument: before });
  await run.change({
    send: () => run.clients.iam.putRolePolicy({ ...which, PolicyDocument }),
    undo: () => ofRole(run, label, restore),
  });
}

/**
 * Before the role's ARN is recorded, as while it is being created, the expected ARN stands in the
 * undo.
 */
function ofRole({ made, names }: DeployRun, label: string, undo: UndoAction['run']): UndoAction {
  return { label, type: 'role', identifier: made.roleArn ?? names.role.arn, run: undo };
}
