/*
 * Fills the builder's form from a function that is already deployed, and decides later whether its
 * package may go back unchanged. loadFunction sorts out what a deployment adds by itself, such as
 * managed variables and inferred actions, so that the form shows the user's own choices. It also
 * returns an origin, which has to be kept unchanged beside the form: redeployPackageFor compares
 * the edited form with it.
 */
import { managedEnvironment } from '@corvane/bridge/lambda/managedEnvironment.ts';
import { inferActionsFromCode } from '@corvane/bridge/lambda/policy/actions.ts';
import { corvaneRoleNamesForFunction } from '@corvane/bridge/lambda/policy/roleOwnership.ts';
import type { RedeployPackage, RedeployPlan } from '@corvane/bridge/lambda/redeploy.ts';
import { categoryOfEvent } from '@corvane/bridge/lambda/s3Events.ts';
import { type LambdaBuilderForm, lambdaBuilderDefaults } from '../form/lambdaBuilderForm.ts';

/** What a deployment has to know of the function that the builder was filled from. */
export interface RedeployOrigin {
  functionName: string;
  runtime: string;
  /**
   * Remembers the VPC after the user has emptied the subnets in the form.
   */
  isInVpc: boolean;
  /** The package that goes back as it is. */
  package?: RedeployPackage | undefined;
}

/** A function at AWS, as the builder shows it. */
export interface LoadedFunction {
  form: LambdaBuilderForm;
  code: string;
  roleName: string;
  origin: RedeployOrigin;
}

/** Fills the builder with a function that a bucket starts. */
export function loadFunction(
  plan: RedeployPlan,
  place: Pick<LambdaBuilderForm, 'bucketName' | 'region'>,
): LoadedFunction {
  const { details, trigger } = plan;
  const { functionName, runtime, role, rights, environment, layers } = details;
  const deployedPackage = 'package' in plan ? plan.package : undefined;
  // A plan with a package has no source of its own, so the code of its entry file stands in.
  const code = 'source' in plan ? plan.source.code : plan.package.entryCode;
  // A role that is marked as existing but has no ARN cannot be kept, and the form then stays with
  // its default role settings.
  const keepsRole = details.roleMode === 'existing' && role !== '';
  const enablePowertools = 'POWERTOOLS_SERVICE_NAME' in environment;
  // Has to be made with the same place, name and runtime as the function, since variables are told
  // apart by value: a BUCKET_NAME equal to the managed one is hidden, and one with another value
  // becomes a row.
  const managed = managedEnvironment({ ...place, functionName, runtime, enablePowertools });
  // Actions that the code already implies are left out of extraActions below.
  const inferred = inferActionsFromCode(code);
  // Defaults come first and the kept role last, as later members replace earlier ones.
  const form: LambdaBuilderForm = {
    ...lambdaBuilderDefaults(),
    ...place,
    functionName,
    runtime,
    memorySize: details.memorySize,
    timeout: details.timeout,
    description: details.description,
    enablePowertools,
    enableXray: details.tracingMode === 'Active',
    eventTypes: trigger.events,
    eventCategory: categoryOfEvent(trigger.events[0] ?? '') ?? null,
    prefix: trigger.prefix ?? '',
    suffix: trigger.suffix ?? '',
    triggerMode: trigger.mode,
    sqsBatchSize: trigger.sqsBatchSize ?? 10,
    sqsBatchingWindowSeconds: trigger.sqsBatchingWindowSeconds ?? 0,
    failureDestinationArn: trigger.failureDestinationArn ?? '',
    architecture: details.architecture === 'arm64' ? 'arm64' : 'x86_64',
    // What the user has set to something else is the user's own.
    environment: Object.entries(environment)
      .filter(([key, value]) => managed[key] !== value)
      .map(([key, value]) => ({ key, value })),
    extraLayers: layers.filter((arn) => !enablePowertools || !/AWSLambdaPowertools/i.test(arn)).join(', '),
    ephemeralStorageMb: details.ephemeralStorageMb ?? 512,
    vpcSubnetIds: details.vpcSubnetIds.join(', '),
    vpcSecurityGroupIds: details.vpcSecurityGroupIds.join(', '),
    accessLevel: rights?.accessLevel ?? 'auto',
    extraActions: (rights?.extraActions ?? []).filter((action) => !inferred.includes(action)).join(', '),
    ...(keepsRole && {
      executionRoleMode: 'existing',
      existingRoleArn: role,
      existingRoleSource: 'redeploy',
    }),
  };
  // A new role's name is the last part of the ARN: 'role/own/old-name' gives 'old-name'. If the
  // role is kept or unknown, the name is derived from the function's, ready for a user who changes
  // to a new role.
  return {
    form,
    code,
    roleName: keepsRole || !role ? corvaneRoleNamesForFunction(functionName)[0] : role.split('/').at(-1)!,
    origin: {
      functionName,
      runtime,
      isInVpc: details.vpcSubnetIds.length > 0,
      package: deployedPackage,
    },
  };
}

/** The package that goes back as it is, unless the form has become another function's. */
export function redeployPackageFor(
  origin: RedeployOrigin | undefined,
  { functionName, runtime }: Pick<LambdaBuilderForm, 'functionName' | 'runtime'>,
): RedeployPackage | undefined {
  // Without an origin the first comparison is false, so origin.runtime is not reached.
  const isSame = origin?.functionName === functionName && origin.runtime === runtime;
  return isSame ? origin.package : undefined;
}
