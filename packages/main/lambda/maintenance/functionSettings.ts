/*
 * Reads a function's settings into one flat record and writes back those that a change names.
 * Memory, timeout, environment and storage go through changeFunction, which guards them by
 * revision and waits for AWS; reserved concurrency has requests of its own and follows afterwards.
 * Input is checked before the first request, so a refused change leaves the function as it was.
 */
import { isDeepStrictEqual } from 'node:util';
import type { Lambda } from '@aws-sdk/client-lambda';
import type { InputOf } from '@corvane/bridge/declare.ts';
import type { FunctionSettings, maintenanceRequests } from '@corvane/bridge/lambda/maintenance.ts';
import { requireInput } from '../../requests/inputs.ts';
import { changeFunction } from './changeFunction.ts';
import { functionNameFromArn, withoutQualifier } from './functionNameFromArn.ts';

export async function readFunctionSettings(lambda: Lambda, FunctionName: string): Promise<FunctionSettings> {
  // Concurrency belongs to the function as a whole, so a version or alias is cut off for that
  // request alone. Its failure does not spoil the rest: reservedConcurrency is then undefined,
  // whereas null means that nothing is reserved and 0 stays 0.
  const [{ Configuration: found = {} }, concurrency] = await Promise.all([
    lambda.getFunction({ FunctionName }),
    lambda.getFunctionConcurrency({ FunctionName: withoutQualifier(FunctionName) }).catch(() => undefined),
  ]);
  const { VpcConfig: vpc, FunctionName: functionName = functionNameFromArn(FunctionName) } = found;
  return {
    functionName,
    functionArn: found.FunctionArn ?? '',
    runtime: found.Runtime,
    handler: found.Handler,
    memorySize: found.MemorySize,
    timeout: found.Timeout,
    environment: found.Environment?.Variables ?? {},
    environmentProblem: found.Environment?.Error?.Message,
    architecture: found.Architectures?.[0] ?? 'x86_64',
    ephemeralStorageMb: found.EphemeralStorage?.Size ?? 512,
    layers: (found.Layers ?? []).flatMap(({ Arn }) => Arn || []),
    vpc: vpc?.SubnetIds?.length
      ? { subnetIds: vpc.SubnetIds, securityGroupIds: vpc.SecurityGroupIds ?? [] }
      : null,
    reservedConcurrency: concurrency && (concurrency.ReservedConcurrentExecutions ?? null),
    state: found.State,
    lastUpdateStatus: found.LastUpdateStatus,
    logGroup: found.LoggingConfig?.LogGroup ?? `/aws/lambda/${functionName}`,
    tracing: found.TracingConfig?.Mode,
    revisionId: found.RevisionId,
  };
}

type SettingsChange = Omit<InputOf<typeof maintenanceRequests.lambdaBuilderUpdateFunctionSettings>, 'region'>;

/** Changes the settings that are given, and leaves all others. */
export async function updateFunctionSettings(
  lambda: Lambda,
  { functionName: FunctionName, reservedConcurrency, revisionId, ...change }: SettingsChange,
): Promise<void> {
  const { memorySize, timeout, environment, ephemeralStorageMb } = change;
  requireChange(change);
  // A change of concurrency alone skips the configuration update, and the revision is then not
  // compared.
  const isGiven = [memorySize, timeout, environment, ephemeralStorageMb].some((each) => each !== undefined);
  if (isGiven) {
    // Only given fields are sent, and AWS keeps the others. The environment is replaced as a
    // whole, so callers must pass every variable that is to stay; an empty object removes them
    // all.
    const wanted = {
      ...(memorySize !== undefined && { MemorySize: memorySize }),
      ...(timeout !== undefined && { Timeout: timeout }),
      ...(environment && { Environment: { Variables: environment } }),
      ...(ephemeralStorageMb !== undefined && { EphemeralStorage: { Size: ephemeralStorageMb } }),
    };
    await changeFunction(lambda, {
      functionName: FunctionName,
      send: () => lambda.updateFunctionConfiguration({ FunctionName, RevisionId: revisionId, ...wanted }),
      isMade(found) {
        // Without variables AWS answers no environment at all.
        const known = { ...found, Environment: { Variables: found.Environment?.Variables ?? {} } };
        // Laying the wanted fields over the found ones changes nothing exactly when they are all
        // in place. With MemorySize 256 wanted, a function that has 256 is equal, and one that has
        // 128 is not.
        return isDeepStrictEqual(known, { ...known, ...wanted });
      },
    });
  }
  const whole = { FunctionName: withoutQualifier(FunctionName) };
  // Null lifts the reservation, undefined leaves it alone, and a number is set, 0 included. A
  // refused configuration change has thrown before this point, so concurrency is then untouched.
  if (reservedConcurrency === null) await lambda.deleteFunctionConcurrency(whole);
  else if (reservedConcurrency !== undefined) {
    const ReservedConcurrentExecutions = reservedConcurrency;
    await lambda.putFunctionConcurrency({ ...whole, ReservedConcurrentExecutions });
  }
}

/**
 * The defaults are themselves allowed values, so a setting that is not given passes.
 */
function requireChange({
  memorySize = 128,
  timeout = 1,
  environment = {},
}: Pick<SettingsChange, 'memorySize' | 'timeout' | 'environment'>): void {
  requireInput(memorySize >= 128 && memorySize <= 10_240, 'Memory must be between 128 and 10,240 MB.');
  requireInput(timeout >= 1 && timeout <= 900, 'Timeout must be between 1 and 900 seconds.');
  // A name must begin with a letter, continue with letters, digits or underscores, and not start
  // with AWS_: 1ST and AWS_REGION are both refused.
  const wrong = Object.keys(environment).find((name) => !/^(?!AWS_)[A-Za-z]\w*$/.test(name));
  requireInput(wrong === undefined, `Invalid environment variable name: ${wrong}`);
}
