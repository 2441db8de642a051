import type { DeployStep } from '@corvane/bridge/lambda/deployment.ts';
import type { DeployParams } from '@corvane/bridge/lambda/deployParams.ts';
import type { DeployResult } from '@corvane/bridge/lambda/deployResult.ts';
import { deploymentPermissions } from '@corvane/bridge/lambda/policy/executionPolicy.ts';
import { detectRecursiveTrigger } from '@corvane/bridge/lambda/policy/recursion.ts';
import { partitionOf } from '../../s3/partitionOf.ts';
import { buildLambdaPackage } from '../packaging/buildLambdaPackage.ts';
import { refuseLargePackage } from '../packaging/packFolder.ts';
import type { DeployClients } from './deployClients.ts';
import { deployNames } from './deployNames.ts';
import { DeployRun } from './deployRun.ts';
import { readExistingFunction, withKeptSettings } from './existingFunction.ts';
import { codeUsesPowertools } from './powertools.ts';
import { configureFunction } from './steps/configStep.ts';
import { deployFunction, type FunctionPackage } from './steps/functionStep.ts';
import { deployRole } from './steps/roleStep.ts';
import { wireEventBridgeTrigger } from './triggers/eventBridgeTrigger.ts';
import { wireS3Trigger } from './triggers/s3Trigger.ts';
import { prepareBufferQueue, wireSqsTrigger } from './triggers/sqsTrigger.ts';
import { validateDeployParams } from './validateDeployParams.ts';

export interface DeployOptions {
  /** The role that the review has found, where the function is not to get a new one. */
  reuseRoleArn?: string | undefined;
  /** The Python whose pip installs what a handler needs. */
  pythonPath?: string | undefined;
  onStep?: (step: DeployStep) => void;
  /** Ends the deploy, which then takes back what it has made. */
  signal?: AbortSignal | undefined;
  /** Has the last word before the first change. */
  beforeMutation?: () => Promise<void>;
  /** Takes up renewed keys. */
  renewClients?: () => Promise<void>;
  afterTrigger?: () => Promise<void>;
}

const triggers = { s3: wireS3Trigger, eventbridge: wireEventBridgeTrigger, sqs: wireSqsTrigger };

/**
 * Brings a function to AWS, with its role and with what starts it, or leaves the account as it was. What could not be taken back
 * is named in the result.
 */
export async function runDeployWorkflow(
  params: DeployParams,
  clients: DeployClients,
  options: DeployOptions = {},
): Promise<DeployResult> {
  const faults = validateDeployParams(params);
  if (faults.length > 0) return refuse(faults.join(' '));
  const { risk, reasons, suggestions } = assessRecursion(params);
  if (risk === 'high' && !params.acknowledgeRecursionRisk) {
    return refuse(`Recursive trigger risk: ${[...reasons, ...suggestions].join(' ')}`);
  }

  const { onStep = () => {}, signal, renewClients } = options;
  const run = new DeployRun(params, clients, { onStep, signal });
  run.warnings.push(...reasons);
  try {
    await findAccount(run);
    const functionPackage = await preparePackage(run, options.pythonPath);
    await options.beforeMutation?.();
    await renewClients?.();
    const existing = await readExistingFunction(clients.lambda, params);
    if (params.triggerMode === 'sqs') await prepareBufferQueue(run, !!existing);
    const permissions = deploymentPermissions(withKeptSettings(params, existing), run.names);
    await deployRole(run, permissions, options.reuseRoleArn);
    await deployFunction(run, functionPackage, existing);
    await configureFunction(run, existing);
    await renewClients?.();
    await triggers[params.triggerMode ?? 's3'](run);
    await options.afterTrigger?.();
    return run.succeed();
  } catch (error) {
    // Without new keys, the old ones may still do.
    await renewClients?.().catch(() => {});
    return await run.rollBack(error);
  }
}

/** The answer to a deploy that has sent nothing. */
function refuse(error: string): DeployResult {
  return { success: false, error, progress: [] };
}

function assessRecursion(params: DeployParams) {
  const place = { accountId: '', partition: partitionOf(params.region) };
  const { accessLevel, extraActions } = deploymentPermissions(params, place);
  return detectRecursiveTrigger({
    ...params,
    code: params.code ?? '',
    extraActions: accessLevel === 'read-write' ? ['s3:PutObject'] : extraActions,
  });
}

async function findAccount(run: DeployRun): Promise<void> {
  run.step('account', 'in_progress', 'Getting AWS account ID...');
  const { Account: accountId } = await run.clients.sts.getCallerIdentity({});
  if (!accountId) throw new Error('Failed to get AWS account ID');
  run.names = deployNames(run.params, accountId);
  run.step('account', 'completed', `Account ${accountId}`);
}

async function preparePackage(run: DeployRun, pythonPath: string | undefined): Promise<FunctionPackage> {
  const { params, warnings, signal } = run;
  const { code = '', codeZipBase64 } = params;
  run.step('package', 'in_progress', 'Building deployment package...');
  const needsPowertools = params.enablePowertools === true || codeUsesPowertools(code);
  const needsAdapter = (params.triggerMode ?? 's3') !== 's3';
  const tellReady = (zip: Uint8Array) =>
    run.step('package', 'completed', `Package ready (${Math.round(zip.length / 1024)} KB)`);
  if (codeZipBase64) {
    const zip = Buffer.from(codeZipBase64, 'base64');
    refuseLargePackage(zip.length);
    if (needsAdapter) {
      warnings.push(
        'Uploaded ZIP is deployed as-is: its handler must accept EventBridge or SQS events directly.',
      );
    }
    tellReady(zip);
    return { zip, hasAdapter: false, needsPowertools };
  }
  const built = await buildLambdaPackage({
    ...params,
    code,
    powertoolsLayer: needsPowertools,
    pythonPath,
    eventAdapter: needsAdapter,
    onProgress: run.log,
    signal,
  });
  warnings.push(...built.warnings);
  if (built.installedDependencies.length > 0) run.log(`Bundled ${built.installedDependencies.join(', ')}`);
  tellReady(built.zip);
  return { zip: built.zip, hasAdapter: needsAdapter, needsPowertools };
}
