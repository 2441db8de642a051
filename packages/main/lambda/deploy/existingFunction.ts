import type {
  AliasConfiguration,
  FunctionConfiguration,
  FunctionEventInvokeConfig,
  Lambda,
  RecursiveLoop,
} from '@aws-sdk/client-lambda';
import type { DeployParams } from '@corvane/bridge/lambda/deployParams.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { ifThere } from './ifThere.ts';

/** A function that a deploy changes, with all that it may have to restore. */
export interface ExistingFunction {
  configuration: FunctionConfiguration;
  tags: Record<string, string>;
  /** Where its package can be fetched for some minutes. */
  location: string | undefined;
  reservedConcurrency: number | undefined;
  recursiveLoop: RecursiveLoop;
  /** Of the function, or of the alias that the trigger starts. */
  asyncConfig:
    | Pick<
        FunctionEventInvokeConfig,
        'MaximumRetryAttempts' | 'MaximumEventAgeInSeconds' | 'DestinationConfig'
      >
    | undefined;
  alias: AliasConfiguration | undefined;
}

/** The alias that a deploy moves, which has asynchronous settings of its own. */
export function aliasOf({ publishVersion, aliasName }: DeployParams): string | undefined {
  return (publishVersion && aliasName) || undefined;
}

export function namesAsyncSettings(params: DeployParams): boolean {
  const { failureDestinationArn, maxRetryAttempts, maxEventAgeSeconds } = params;
  return !!failureDestinationArn || maxRetryAttempts !== undefined || maxEventAgeSeconds !== undefined;
}

/** Reads the function that has the name already, as far as the deploy can change it. */
export async function readExistingFunction(
  lambda: Lambda,
  params: DeployParams,
): Promise<ExistingFunction | undefined> {
  const FunctionName = params.functionName;
  const found = await ifThere(lambda.getFunction({ FunctionName }));
  if (!found) return undefined;
  const alias = aliasOf(params);
  const concurrency =
    typeof params.reservedConcurrency === 'number'
      ? await lambda.getFunctionConcurrency({ FunctionName }).catch((error) => {
          throw new Error(`Cannot snapshot reserved concurrency; refusing to change it: ${messageOf(error)}`);
        })
      : undefined;
  const { RecursiveLoop: recursiveLoop } = await lambda.getFunctionRecursionConfig({ FunctionName });
  if (recursiveLoop !== 'Allow' && recursiveLoop !== 'Terminate') {
    throw new Error('Cannot verify the existing recursion configuration.');
  }
  return {
    configuration: found.Configuration ?? {},
    tags: found.Tags ?? {},
    location: found.Code?.Location,
    reservedConcurrency: concurrency?.ReservedConcurrentExecutions,
    recursiveLoop,
    asyncConfig: await readAsyncConfig(lambda, params),
    alias: alias ? withoutMetadata(await ifThere(lambda.getAlias({ FunctionName, Name: alias }))) : undefined,
  };
}

async function readAsyncConfig(
  lambda: Lambda,
  params: DeployParams,
): Promise<ExistingFunction['asyncConfig']> {
  if (params.triggerMode === 'sqs') return undefined;
  const asked = { FunctionName: params.functionName, Qualifier: aliasOf(params) };
  try {
    const found = await ifThere(lambda.getFunctionEventInvokeConfig(asked));
    if (!found) return undefined;
    const { MaximumRetryAttempts, MaximumEventAgeInSeconds, DestinationConfig } = found;
    return { MaximumRetryAttempts, MaximumEventAgeInSeconds, DestinationConfig };
  } catch (error) {
    // What stays as it is need not be known.
    if (namesAsyncSettings(params)) throw error;
    return undefined;
  }
}

function withoutMetadata<Reply extends { $metadata: unknown }>(reply: Reply | undefined) {
  if (!reply) return undefined;
  const { $metadata, ...state } = reply;
  return state;
}

/**
 * The settings with what the function keeps of its own: its role needs rights for that, too. They say whom to ask for rights,
 * not what to change.
 */
export function withKeptSettings(params: DeployParams, existing: ExistingFunction | undefined): DeployParams {
  const { SubnetIds: subnetIds = [], SecurityGroupIds: securityGroupIds = [] } =
    existing?.configuration.VpcConfig ?? {};
  const keptVpc = subnetIds.length > 0 ? { subnetIds, securityGroupIds } : undefined;
  return {
    ...params,
    vpc: params.vpc === undefined ? keptVpc : params.vpc,
    failureDestinationArn:
      params.failureDestinationArn || existing?.asyncConfig?.DestinationConfig?.OnFailure?.Destination,
  };
}
