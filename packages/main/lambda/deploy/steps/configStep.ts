import type { AliasConfiguration, FunctionConfiguration } from '@aws-sdk/client-lambda';
import type { DeployRun, UndoAction } from '../deployRun.ts';
import { aliasOf, type ExistingFunction, namesAsyncSettings } from '../existingFunction.ts';
import { ifThere } from '../ifThere.ts';
import { withIamPropagationRetry } from '../retries.ts';
import { chosenRoleOf } from './functionStep.ts';

/** Sets what stands beside a function's own configuration, and publishes it. */
export async function configureFunction(
  run: DeployRun,
  existing: ExistingFunction | undefined,
): Promise<void> {
  run.step('config', 'in_progress');
  await setConcurrency(run, existing);
  await endLoops(run, existing);
  if (run.params.publishVersion) {
    const version = await publishVersion(run);
    const alias = aliasOf(run.params);
    if (alias) await pointAlias(run, alias, version, existing?.alias);
  }
  run.made.targetArn = run.made.aliasArn ?? run.made.functionArn!;
  // An alias has such settings of its own.
  await setAsyncConfig(run, existing?.asyncConfig);
  run.step('config', 'completed', 'Configuration applied');
}

async function setConcurrency(run: DeployRun, existing: ExistingFunction | undefined): Promise<void> {
  const { functionName: FunctionName, reservedConcurrency } = run.params;
  if (typeof reservedConcurrency !== 'number') return;
  const { lambda } = run.clients;
  const before = existing?.reservedConcurrency;
  const put = (ReservedConcurrentExecutions: number) =>
    lambda.putFunctionConcurrency({ FunctionName, ReservedConcurrentExecutions });
  await run.change({
    send: () => put(reservedConcurrency),
    undo: () =>
      ofConfig(run, 'restore reserved concurrency', () =>
        before === undefined ? ifThere(lambda.deleteFunctionConcurrency({ FunctionName })) : put(before),
      ),
  });
  run.log(`Reserved concurrency set to ${reservedConcurrency}`);
  if (reservedConcurrency === 0) {
    run.warnings.push('Reserved concurrency is 0, so the function is throttled and will not run.');
  }
}

/** Lets Lambda stop a function that starts itself again and again. */
async function endLoops(run: DeployRun, existing: ExistingFunction | undefined): Promise<void> {
  const { lambda } = run.clients;
  const { functionName: FunctionName } = run.params;
  const put = (RecursiveLoop: ExistingFunction['recursiveLoop']) =>
    lambda.putFunctionRecursionConfig({ FunctionName, RecursiveLoop });
  if (!existing) {
    try {
      await put('Terminate');
    } catch {
      run.warnings.push('Could not enable Lambda recursive loop detection in this region.');
      return;
    }
  } else if (existing.recursiveLoop !== 'Terminate') {
    await run.change({
      send: () => put('Terminate'),
      undo: () => ofConfig(run, 'restore recursive loop configuration', () => put(existing.recursiveLoop)),
    });
  }
  run.log('Recursive loop detection: terminate');
}

async function publishVersion(run: DeployRun): Promise<string> {
  const { lambda } = run.clients;
  const { functionName: FunctionName } = run.params;
  // Where nothing has changed since the last version, Lambda answers that one, with its own description.
  const Description = `Published by Corvane ${new Date().toISOString()}`;
  const isNew = (each: FunctionConfiguration) => each.Description === Description;
  const find = async () => {
    for await (const { Versions = [] } of lambda.paginateListVersionsByFunction({ FunctionName })) {
      const found = Versions.find(isNew);
      if (found) return found;
    }
    return undefined;
  };
  const { Version: version } = await run.change<FunctionConfiguration>({
    send: () => lambda.publishVersion({ FunctionName, Description }),
    find,
    undo(published) {
      if (published && !isNew(published)) return undefined;
      const name = published?.Version ?? 'published by this deploy';
      const identifier = `${run.made.functionArn}:${published?.Version ?? ''}`;
      return {
        label: `delete version ${name}`,
        type: 'version',
        identifier,
        async run() {
          const Qualifier = published?.Version ?? (await find())?.Version;
          if (Qualifier) await ifThere(lambda.deleteFunction({ FunctionName, Qualifier }));
        },
      };
    },
  });
  if (!version) throw new Error('Lambda did not return a version number');
  run.made.version = version;
  run.log(`Published version ${version}`);
  return version;
}

async function pointAlias(
  run: DeployRun,
  Name: string,
  FunctionVersion: string,
  before: AliasConfiguration | undefined,
): Promise<void> {
  const { lambda } = run.clients;
  const which = { FunctionName: run.params.functionName, Name };
  const ofAlias = (label: string, undo: UndoAction['run']) => ({
    label,
    type: 'alias',
    identifier: `${run.made.functionArn}:${Name}`,
    run: undo,
  });
  const { AliasArn } = await run.change<AliasConfiguration>(
    before
      ? {
          send: () => lambda.updateAlias({ ...which, FunctionVersion }),
          undo: () =>
            ofAlias(`point alias ${Name} back to ${before.FunctionVersion}`, () =>
              lambda.updateAlias({ ...which, FunctionVersion: before.FunctionVersion }),
            ),
        }
      : {
          send: () => lambda.createAlias({ ...which, FunctionVersion }),
          find: () => ifThere(lambda.getAlias(which)),
          undo: () => ofAlias(`delete alias ${Name}`, () => ifThere(lambda.deleteAlias(which))),
        },
  );
  run.made.aliasArn = AliasArn ?? `${run.made.functionArn}:${Name}`;
  run.log(`Alias ${Name} → version ${FunctionVersion}`);
}

async function setAsyncConfig(run: DeployRun, before: ExistingFunction['asyncConfig']): Promise<void> {
  const { params } = run;
  if (params.triggerMode === 'sqs' || !namesAsyncSettings(params)) return;
  const { lambda } = run.clients;
  const which = { FunctionName: params.functionName, Qualifier: aliasOf(params) };
  const { failureDestinationArn: Destination } = params;
  const wanted = {
    MaximumRetryAttempts: params.maxRetryAttempts ?? before?.MaximumRetryAttempts,
    MaximumEventAgeInSeconds: params.maxEventAgeSeconds ?? before?.MaximumEventAgeInSeconds,
    DestinationConfig: {
      ...before?.DestinationConfig,
      ...(Destination && { OnFailure: { Destination } }),
    },
  };
  const restore = () =>
    before
      ? lambda.putFunctionEventInvokeConfig({ ...which, ...before })
      : ifThere(lambda.deleteFunctionEventInvokeConfig(which));
  await run.change({
    send: () =>
      withIamPropagationRetry(run, chosenRoleOf(run), () =>
        lambda.putFunctionEventInvokeConfig({ ...which, ...wanted }),
      ),
    undo: () => ofConfig(run, 'restore async invoke configuration', restore),
  });
  run.log('Async retry and failure destination configured');
}

function ofConfig({ made }: DeployRun, label: string, undo: UndoAction['run']): UndoAction {
  return { label, type: 'config', identifier: made.functionArn!, run: undo };
}
