/*
 * Puts together the review of a deploy: what exists, what would be made or changed, what the user
 * should know and what stands in the way. The account, function, role and notifications are read
 * first, because the names and permissions depend on them. These go into one ReviewState, from
 * which reviewRole and then planTrigger each return a part to tell, a part of the plan, warnings,
 * blockers and a snapshot. The snapshots end up in one digest, which differs once the state in AWS
 * does.
 */
import type { FunctionConfiguration } from '@aws-sdk/client-lambda';
import type { DeploymentPlan, DeploymentReview } from '@corvane/bridge/lambda/deploymentReview.ts';
import type { DeployParams } from '@corvane/bridge/lambda/deployParams.ts';
import { deploymentPermissions } from '@corvane/bridge/lambda/policy/executionPolicy.ts';
import { parseExecutionRoleArn } from '@corvane/bridge/lambda/policy/executionRole.ts';
import { detectRecursiveTrigger } from '@corvane/bridge/lambda/policy/recursion.ts';
import { readNotifications } from '../../../bucket-settings/index.ts';
import { MAX_DIRECT_ZIP_BYTES } from '../../packaging/packFolder.ts';
import type { DeployClients } from '../deployClients.ts';
import { deployNames } from '../deployNames.ts';
import { type ExistingFunction, readExistingFunction, withKeptSettings } from '../existingFunction.ts';
import { ifThere } from '../ifThere.ts';
import { planTrigger } from './planTrigger.ts';
import { reviewDigest, reviewParams } from './reviewDigest.ts';
import { reviewRole } from './reviewRole.ts';
import type { ReviewOptions, ReviewState } from './reviewState.ts';

/** Reads what a deploy would make and change, and changes nothing. */
export async function readDeploymentReview(
  params: DeployParams,
  clients: DeployClients,
  options: ReviewOptions = {},
): Promise<DeploymentReview> {
  const { region, bucketName } = params;
  const isRoleChosen = params.existingRoleArn !== undefined;
  const chosen = isRoleChosen ? parseExecutionRoleArn(params.existingRoleArn) : undefined;
  // A malformed role ARN ends the review before any request is sent.
  if (chosen && !chosen.ok) throw new Error(chosen.error);
  // The account is not known until STS has answered. Only the role's name is taken from these
  // names, and the full set is built again below with the real account ID.
  const RoleName = deployNames(params, '').role.name;
  // The four reads don't depend on each other, so they run at once, and a failure of one fails the
  // review. A chosen role is not fetched here, since reviewRole inspects it.
  const [identity, existing, foundRole, notifications] = await Promise.all([
    clients.sts.getCallerIdentity({}),
    readExistingFunction(clients.lambda, params),
    isRoleChosen ? undefined : ifThere(clients.iam.getRole({ RoleName })),
    readNotifications(clients.s3, bucketName),
  ]);
  const { Account: accountId, Arn: principal } = identity;
  if (!accountId || !principal) {
    throw new Error('Could not verify the AWS account and principal for this deployment.');
  }

  const names = deployNames(params, accountId);
  const { partition } = names;
  // Settings that the function keeps are merged in first, so that the permissions fit the function
  // as it will be, not only what this request mentions.
  const permissions = deploymentPermissions(withKeptSettings(params, existing), { accountId, partition });
  const state: ReviewState = { params, clients, names, existing, permissions };
  const role = await reviewRole(state, foundRole?.Role, options);
  const trigger = await planTrigger(state, notifications);
  // Write access is put to the check as s3:PutObject, since a function that writes to the bucket
  // that triggers it can start itself again.
  const recursion = detectRecursiveTrigger({
    ...params,
    code: params.code ?? '',
    extraActions: permissions.accessLevel === 'read-write' ? ['s3:PutObject'] : permissions.extraActions,
  });

  // The rollback texts follow from what was found: an existing function is restored and a new one
  // deleted, and the line about purged messages appears only if a purge is planned.
  const plan: DeploymentPlan = {
    accountId,
    principal,
    region,
    functionArn: names.functionArn,
    ...role.plan,
    inlinePolicy: permissions.policy,
    invokePermission: trigger.invokePermission,
    notifications: { bucket: bucketName, before: { ...notifications }, after: { ...trigger.after } },
    triggerResources: trigger.resources,
    configuration: configurationOf(params),
    rollback: [
      existing ? 'Restore previous function package and configuration' : 'Delete the created function',
      'Restore changed concurrency, recursion, async settings and alias/version',
      role.rollback,
      'Remove created invoke permission, queue/mapping or rule changes',
      ...(trigger.purges ? ['Purged queue messages are not restored by rollback'] : []),
      'Restore the captured bucket notification configuration; verify shared routes before cleanup',
      'Report failed rollback actions with exact resource identifiers; verify AWS state',
    ],
  };
  // The digest covers what was read from AWS, not the requested settings. If, say, someone edits
  // the bucket's notifications after the review, reading it again gives another digest.
  return {
    accountId,
    function: { exists: !!existing, action: existing ? 'update' : 'create', arn: names.functionArn },
    role: role.told,
    trigger: trigger.told,
    permissions,
    recursion,
    warnings: [
      ...trigger.warnings,
      ...recursion.reasons,
      ...role.warnings,
      ...(existing ? tellKept(params, existing.configuration) : []),
    ],
    blockers: [...role.blockers, ...trigger.blockers, ...(existing ? refusePackage(existing) : [])],
    plan,
    snapshotDigest: reviewDigest({
      accountId,
      principal,
      function: existing && snapshotOf(existing),
      role: role.snapshot,
      notifications,
      trigger: trigger.snapshot,
    }),
  };
}

/** All of a function that only a change makes another. */
function snapshotOf({ location, configuration, ...others }: ExistingFunction) {
  // Lambda lets functions fall asleep by itself.
  const { State, StateReason, StateReasonCode, ...settings }: FunctionConfiguration = configuration;
  // A function that goes from Active to Inactive gives the same snapshot, while a new memory size
  // gives another. A field that changes by itself must be taken out above, or digests would differ
  // without a real change.
  return { ...others, settings };
}

function configurationOf(params: DeployParams): DeploymentPlan['configuration'] {
  // The code is left out, and of the environment only the names are shown: { STAGE: 'test' } is
  // reported as STAGE alone, so that values don't appear in the plan.
  const { code, codeZipBase64, environment = {}, ...settings } = reviewParams(params);
  return {
    ...settings,
    environment: Object.keys(environment),
    environmentValues: 'Bound to review but hidden in this report',
  };
}

/** What a function keeps because the settings say nothing about it. */
function tellKept(
  { ephemeralStorageMb, vpc }: DeployParams,
  { EphemeralStorage, VpcConfig }: FunctionConfiguration,
): string[] {
  // 512 MB is Lambda's default, so a missing size counts as that and is not worth telling. A kept
  // size of 1024 is told as 1,024 MB, but only if the settings name none.
  const storage = EphemeralStorage?.Size ?? 512;
  return [
    ...(ephemeralStorageMb === undefined && storage !== 512
      ? [`The function keeps its ephemeral storage of ${storage.toLocaleString('en')} MB.`]
      : []),
    ...(vpc === undefined && VpcConfig?.SubnetIds?.length
      ? [`The function stays in its VPC${VpcConfig.VpcId ? ` ${VpcConfig.VpcId}` : ''}.`]
      : []),
  ];
}

/** A rollback has to bring the previous package back, and can only send so much. */
function refusePackage({ configuration: { PackageType, CodeSize = 0 } }: ExistingFunction): string[] {
  if (PackageType === 'Image') {
    return [
      'The existing function runs a container image, which a deployment cannot replace. Choose another function name.',
    ];
  }
  // A package of exactly the limit still passes, and so does one whose size Lambda did not give,
  // as it counts as 0.
  if (CodeSize <= MAX_DIRECT_ZIP_BYTES) return [];
  return [
    'The package of the existing function is larger than 50 MB, so that a failed deployment could not put it back. Choose another function name.',
  ];
}
