/*
 * Turns the builder's form into the parameters for review and deployment. Text fields are split or
 * parsed, fallbacks are filled in, and whatever ends up undefined is removed at the end. If the
 * form was filled from a deployed function, that origin can supply the package and handler, and it
 * decides when a default has to be sent explicitly. The result depends on nothing but the
 * arguments and the imported helpers, so the same form and inputs give the same request.
 */
import type { DeployParams } from '@corvane/bridge/lambda/deployParams.ts';
import { isPythonRuntime, LAMBDA_RUNTIMES } from '@corvane/bridge/lambda/runtimes.ts';
import { environmentOf } from '../form/environmentOf.ts';
import type { LambdaBuilderForm } from '../form/lambdaBuilderForm.ts';
import { splitList } from '../form/splitList.ts';
import { type RedeployOrigin, redeployPackageFor } from '../redeploy/loadedFunction.ts';
import { deployRoleFields } from '../roles/roleChoice.ts';

/**
 * An origin is given only for a form that was filled from a function; without one, nothing counts
 * as shown before.
 */
interface DeployInputs {
  code: string;
  /** The name for a new role. */
  roleName: string;
  /** The function at AWS that the form was filled from. */
  origin?: RedeployOrigin | undefined;
}

/** What the main process is asked to review and to deploy: the same both times, or it refuses. */
export function buildDeployRequest(
  form: LambdaBuilderForm,
  { code, roleName, origin }: DeployInputs,
): DeployParams {
  const { runtime, bucketName, triggerMode } = form;
  // An undefined vpc leaves the network alone, while null asks for the function to be taken out of
  // it. Null is sent only if the same function was loaded as being in a VPC and both lists are now
  // empty.
  const vpc = {
    subnetIds: splitList(form.vpcSubnetIds),
    securityGroupIds: splitList(form.vpcSecurityGroupIds),
  };
  // When there is a package to deploy again, its handler takes precedence over the one listed for
  // the runtime, because it has to match the code inside that package.
  const deployed = redeployPackageFor(origin, form);
  // What was shown and then removed has to be named: a deployment leaves what it is not told of.
  const isShown = origin?.functionName === form.functionName;
  // Storage of 512 is left out for a new function but sent for one that was shown, since it may
  // have been lowered from a larger size. A blank prefix, suffix or batching window of 0 becomes
  // undefined, and an alias is sent only together with a published version.
  const params: DeployParams = {
    functionName: form.functionName,
    runtime,
    handler:
      deployed?.handler ??
      LAMBDA_RUNTIMES.find((each) => each.runtime === runtime)?.handler ??
      'index.handler',
    code,
    redeployPackage: deployed && { id: deployed.id, sha256: deployed.sha256 },
    ...deployRoleFields(form, roleName),
    bucketName,
    region: form.region,
    events: form.eventTypes,
    prefix: form.prefix || undefined,
    suffix: form.suffix || undefined,
    triggerMode,
    sqs:
      triggerMode === 'sqs'
        ? {
            batchSize: form.sqsBatchSize,
            maxBatchingWindowSeconds: form.sqsBatchingWindowSeconds || undefined,
            purgeLeftoverQueue: form.sqsPurgeLeftoverQueue || undefined,
          }
        : undefined,
    memorySize: form.memorySize,
    timeout: form.timeout,
    description: form.description || `S3 event handler for ${bucketName}`,
    enableXray: form.enableXray,
    enablePowertools: form.enablePowertools,
    architecture: form.architecture,
    accessLevel: form.accessLevel === 'auto' ? undefined : form.accessLevel,
    extraActions: splitList(form.extraActions),
    outputPrefix: form.outputPrefix || undefined,
    acknowledgeRecursionRisk: form.acknowledgeRecursionRisk,
    ...(isPythonRuntime(runtime)
      ? { pythonRequirements: form.pythonRequirements }
      : { nodeDependencies: form.nodeDependencies }),
    environment: environmentOf(form),
    ephemeralStorageMb: form.ephemeralStorageMb === 512 && !isShown ? undefined : form.ephemeralStorageMb,
    reservedConcurrency: optionalNumber(form.reservedConcurrency),
    failureDestinationArn: form.failureDestinationArn || undefined,
    maxRetryAttempts: optionalNumber(form.maxRetryAttempts),
    maxEventAgeSeconds: optionalNumber(form.maxEventAgeSeconds),
    vpc:
      vpc.subnetIds.length + vpc.securityGroupIds.length > 0
        ? vpc
        : isShown && origin.isInVpc
          ? null
          : undefined,
    extraLayers: splitList(form.extraLayers),
    publishVersion: form.publishVersion,
    aliasName: form.publishVersion && form.aliasName ? form.aliasName : undefined,
  };
  // Null, false, 0 and empty strings stay, as they carry meaning. Only the top level is filtered,
  // so undefined fields inside sqs remain as keys.
  return Object.fromEntries(Object.entries(params).filter(([, value]) => value !== undefined)) as never;
}

/** Nothing for a field that is blank, or holds no number. */
function optionalNumber(text: string): number | undefined {
  // Number turns blank text into 0, which is why the text is tested as well. So '0' gives 0, while
  // ' ' and 'abc' both give undefined.
  const value = Number(text);
  return text.trim() && Number.isFinite(value) ? value : undefined;
}
