/*
 * Creates the Lambda function for a deploy or updates the one that exists, and leaves its ARN in
 * run.made. The role step must have run before, since the settings take the role's ARN from
 * run.made and the retries take its name. Settings are worked out first; then one of two branches
 * sends them, and a last wait holds the step open until the function is active. Creation, new code
 * and the role tag go through run.change, each with an undo. The settings update has no undo of
 * its own, because the undo of the code change puts back both.
 */
import type {
  FunctionConfiguration,
  Runtime,
  UpdateFunctionConfigurationCommandInput,
} from '@aws-sdk/client-lambda';
import { managedEnvironment } from '@corvane/bridge/lambda/managedEnvironment.ts';
import { isNodeRuntime } from '@corvane/bridge/lambda/runtimes.ts';
import { messageOf } from '../../../errors/messageOf.ts';
import { downloadPackage } from '../../downloadPackage.ts';
import { waitForFunction } from '../../waitForFunction.ts';
import { type DeployRun, deleteFunctionLabel, type UndoAction } from '../deployRun.ts';
import type { ExistingFunction } from '../existingFunction.ts';
import { ifThere } from '../ifThere.ts';
import { resolvePowertoolsLayerArn } from '../powertools.ts';
import { withIamPropagationRetry } from '../retries.ts';

/** What becomes the function. */
export interface FunctionPackage {
  zip: Uint8Array;
  /** Whether it was built here, with what hands the handler its events in the form of S3. */
  hasAdapter: boolean;
  /**
   * Puts the Powertools layer in front of the layers that the user has asked for.
   */
  needsPowertools: boolean;
}

type Configuration = UpdateFunctionConfigurationCommandInput;

/** Makes the function, or puts its new code and settings in the place of those that it has. */
export async function deployFunction(
  run: DeployRun,
  functionPackage: FunctionPackage,
  existing: ExistingFunction | undefined,
): Promise<void> {
  const { lambda } = run.clients;
  const { functionName: FunctionName } = run.params;
  run.step('function', 'in_progress');
  // Worked out before the function is touched, so a layer that cannot be resolved ends the step
  // with the function as it was.
  const configuration = await configurationOf(run, functionPackage);
  if (existing) await updateFunction(run, functionPackage, configuration, existing);
  else await createFunction(run, functionPackage, configuration);
  if (!run.made.functionArn) throw new Error('Lambda did not return a function ARN');
  // This wait also covers the settings update, which updateFunction sends without waiting for it
  // to take effect.
  await waitForFunction(lambda, FunctionName, { seconds: 180, untilActive: true, signal: run.signal });
  run.step('function', 'completed', 'Function is active');
}

async function configurationOf(
  run: DeployRun,
  { hasAdapter, needsPowertools }: FunctionPackage,
): Promise<Configuration> {
  const { params, made } = run;
  const { functionName, runtime, region, bucketName, vpc } = params;
  // A copy, because unshift below would otherwise add the layer to the caller's own params.
  const layers = [...(params.extraLayers ?? [])];
  if (needsPowertools) {
    const architecture = params.architecture ?? 'x86_64';
    const { arn, resolvedFrom } = await resolvePowertoolsLayerArn(
      run.clients.ssm,
      region,
      runtime,
      architecture,
    );
    // Lambda lays later layers over earlier ones, so a user's layer wins where both hold the same
    // file: [A, B] becomes [Powertools, A, B].
    layers.unshift(arn);
    const version = resolvedFrom === 'ssm' ? 'latest' : 'pinned';
    run.log(`Powertools layer ${arn.split(':').slice(-2).join(':')} (${version})`);
  }
  // With an adapter this is used even if params.handler is set, because the adapter has to receive
  // the event first.
  const usualHandler = isNodeRuntime(runtime) ? 'index.handler' : 'handler.lambda_handler';
  // An empty or zero memory size, timeout or description falls back to the default, so a timeout
  // of 0 becomes 30. The user's variables are spread last and win over managed ones of the same
  // name. The VPC has three cases: undefined leaves VpcConfig out, so an update keeps what the
  // function has; null sends empty lists, which takes the function out of its VPC; an object sets
  // its subnets and security groups.
  return {
    FunctionName: functionName,
    Role: made.roleArn,
    Runtime: runtime as Runtime,
    Handler: (!hasAdapter && params.handler) || usualHandler,
    MemorySize: params.memorySize || 256,
    Timeout: params.timeout || 30,
    Description: params.description || `S3 event handler for ${bucketName}`,
    TracingConfig: { Mode: params.enableXray ? 'Active' : 'PassThrough' },
    Environment: { Variables: { ...managedEnvironment(params), ...params.environment } },
    Layers: layers,
    ...(params.ephemeralStorageMb && { EphemeralStorage: { Size: params.ephemeralStorageMb } }),
    ...(vpc && { VpcConfig: { SubnetIds: vpc.subnetIds, SecurityGroupIds: vpc.securityGroupIds } }),
    ...(vpc === null && { VpcConfig: { SubnetIds: [], SecurityGroupIds: [] } }),
  };
}

async function createFunction(
  run: DeployRun,
  { zip }: FunctionPackage,
  configuration: Configuration,
): Promise<void> {
  const { params, names, made } = run;
  const { lambda } = run.clients;
  const { functionName: FunctionName } = params;
  // A closure, so that the retry can send the same request again while a new role is not yet
  // usable by Lambda.
  const create = () =>
    lambda.createFunction({
      ...configuration,
      FunctionName,
      Role: made.roleArn,
      Code: { ZipFile: zip },
      Architectures: [params.architecture ?? 'x86_64'],
      PackageType: 'Zip',
      Tags: {
        CreatedBy: 'Corvane',
        S3Bucket: params.bucketName,
        ...(params.existingRoleArn !== undefined && { CorvaneExecutionRole: 'existing' }),
      },
    });
  // There was none when the deploy began, but somebody else may have made one since.
  const find = async () => {
    const found = await ifThere(lambda.getFunction({ FunctionName }));
    // Both tags must match. A function of the same name with other tags counts as not found, so it
    // is neither taken over nor deleted.
    const isOwn = found?.Tags?.CreatedBy === 'Corvane' && found.Tags.S3Bucket === params.bucketName;
    return isOwn ? found.Configuration : undefined;
  };
  const { FunctionArn } = await run.change<FunctionConfiguration>({
    send: () => withIamPropagationRetry(run, chosenRoleOf(run), create),
    find,
    undo: (created) => ({
      label: deleteFunctionLabel,
      type: 'function',
      identifier: names.functionArn,
      async run() {
        // With nothing in `created`, Lambda is asked first, and only a function with both tags is
        // deleted. Otherwise a rollback could remove one that somebody else made under this name.
        if (created || (await find())) await ifThere(lambda.deleteFunction({ FunctionName }));
      },
    }),
  });
  // The SDK types the ARN as optional; if it is missing, deployFunction throws after this returns.
  if (FunctionArn) made.functionArn = FunctionArn;
  run.log(`Created function ${FunctionName}`);
}

async function updateFunction(
  run: DeployRun,
  { zip }: FunctionPackage,
  configuration: Configuration,
  { configuration: before, location, tags }: ExistingFunction,
): Promise<void> {
  const { params, names, made, signal } = run;
  const { lambda } = run.clients;
  const { functionName: FunctionName } = params;
  // Without the old package there would be nothing to roll back to, so this stops before the first
  // change.
  if (!location) throw new Error('Cannot update safely: previous function package is unavailable.');
  // Fetched before the new code is sent and held in memory until the undo may need it.
  const previousZip = await downloadPackage(lambda, location, {
    signal,
    refusal: (status) => `Cannot snapshot previous function package (${status}).`,
  });
  made.functionArn = before.FunctionArn ?? names.functionArn;

  // One undo for both requests: it is registered with the code change and also restores the
  // settings sent further down.
  await run.change({
    send: () =>
      lambda.updateFunctionCode({
        FunctionName,
        ZipFile: zip,
        Architectures: [params.architecture ?? 'x86_64'],
      }),
    undo: () =>
      ofFunction(run, 'restore previous function code and configuration', () =>
        restoreFunction(run, previousZip, before),
      ),
  });
  // Lambda rejects a settings update while a code update is still in progress.
  await waitForFunction(lambda, FunctionName, { seconds: 120, signal });
  await withIamPropagationRetry(run, chosenRoleOf(run), () =>
    lambda.updateFunctionConfiguration(configuration),
  );
  await markRoleChoice(run, made.functionArn, tags.CorvaneExecutionRole);
  run.log(`Updated function ${FunctionName}`);
}

/** Notes on the function whether the user has chosen its role, so that nobody changes or deletes that later. */
async function markRoleChoice(run: DeployRun, Resource: string, before: string | undefined): Promise<void> {
  const { lambda } = run.clients;
  const { functionName, existingRoleArn } = run.params;
  const isChosen = existingRoleArn !== undefined;
  // Nothing to do where tag and choice agree. A chosen role without the tag is tagged, and a
  // managed role with the tag 'existing' is untagged; any other tag value on a function with a
  // managed role stays.
  if (isChosen === (before === 'existing')) return;
  const tag = (CorvaneExecutionRole: string) =>
    lambda.tagResource({ Resource, Tags: { CorvaneExecutionRole } });
  const untag = () => lambda.untagResource({ Resource, TagKeys: ['CorvaneExecutionRole'] });
  const restore = () => (before === undefined ? untag() : tag(before));
  try {
    await run.change({
      send: () => (isChosen ? tag('existing') : untag()),
      undo: () => ofFunction(run, `${isChosen ? 'remove' : 'restore'} CorvaneExecutionRole tag`, restore),
    });
  } catch (error) {
    // A stopped deploy must end as stopped. Without this line a stop during untagging would turn
    // into a mere warning and the deploy would go on.
    run.signal?.throwIfAborted();
    // A missing mark ends the deploy, while one that could not be removed only adds a warning.
    if (isChosen) {
      throw new Error(
        `Could not tag ${functionName} with CorvaneExecutionRole=existing (lambda:TagResource: ${messageOf(error)}). Corvane records an existing role on the function so a later redeploy or cleanup never changes it. Allow lambda:TagResource on the function and deploy again.`,
      );
    }
    run.warnings.push(
      `Could not untag ${functionName} CorvaneExecutionRole (lambda:UntagResource: ${messageOf(error)}). Cleanup still checks the function's role before deleting any role.`,
    );
  }
}

async function restoreFunction(
  { params, clients: { lambda } }: DeployRun,
  ZipFile: Uint8Array,
  before: FunctionConfiguration,
): Promise<void> {
  const FunctionName = before.FunctionName!;
  // No signal is passed, because a rollback has to run to its end even when it was the signal that
  // stopped the deploy.
  const updated = () => waitForFunction(lambda, FunctionName, { seconds: 120 });
  // The change that is taken back may be the one that has failed.
  await updated().catch(() => {});
  // Code goes first and settings second, with a wait between, since Lambda takes one update at a
  // time.
  await lambda.updateFunctionCode({ FunctionName, ZipFile, Architectures: before.Architectures });
  await updated();
  const { SubnetIds = [], SecurityGroupIds = [] } = before.VpcConfig ?? {};
  // True for null as well, since null made the deploy clear the VPC. If vpc was undefined the
  // deploy never touched it, and it is left out here too.
  const hadToMove = params.vpc !== undefined;
  // Lambda keeps a setting that is left out of the request, so absent variables and layers are
  // sent as empty. A function that had no layers thus loses the Powertools layer that the deploy
  // gave it.
  await lambda.updateFunctionConfiguration({
    FunctionName,
    Runtime: before.Runtime,
    Role: before.Role,
    Handler: before.Handler,
    Description: before.Description,
    Timeout: before.Timeout,
    MemorySize: before.MemorySize,
    Environment: { Variables: before.Environment?.Variables ?? {} },
    TracingConfig: before.TracingConfig,
    Layers: before.Layers?.flatMap(({ Arn }) => Arn ?? []) ?? [],
    EphemeralStorage: before.EphemeralStorage,
    LoggingConfig: before.LoggingConfig,
    ...(hadToMove && { VpcConfig: { SubnetIds, SecurityGroupIds } }),
  });
  await updated();
}

/** The name of the role that the user has chosen; nothing for one that the deploy manages. */
export function chosenRoleOf({ params, made }: DeployRun): string | undefined {
  // made.roleName is filled by the role step, so this gives the name only after that step.
  return params.existingRoleArn === undefined ? undefined : made.roleName;
}

/**
 * Falls back to the expected ARN as long as none has been recorded.
 */
function ofFunction({ made, names }: DeployRun, label: string, undo: UndoAction['run']): UndoAction {
  return { label, type: 'function', identifier: made.functionArn ?? names.functionArn, run: undo };
}
