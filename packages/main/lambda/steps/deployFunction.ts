/*
 * Turns a deploy request into a Lambda function that is ready to be called. It first settles
 * whether the Powertools layer is needed and builds or decodes the package, and only then looks
 * whether the function exists and takes the update or the create path. A failure in packaging or
 * in the layer lookup therefore leaves the function untouched.
 */
import type { Runtime } from '@aws-sdk/client-lambda';
import type { InputOf } from '@corvane/bridge/declare.ts';
import type { deployStepRequests } from '@corvane/bridge/lambda/deploySteps.ts';
import { requireInput } from '../../requests/inputs.ts';
import { ifThere } from '../deploy/ifThere.ts';
import { codeUsesPowertools, resolvePowertoolsLayerArn } from '../deploy/powertools.ts';
import type { HeldAws } from '../holdAws.ts';
import { buildLambdaUpdateConfiguration } from '../notifications/functionConfiguration.ts';
import { buildLambdaPackage } from '../packaging/buildLambdaPackage.ts';
import { waitForFunction } from '../waitForFunction.ts';

type FunctionAsked = InputOf<typeof deployStepRequests.lambdaBuilderDeployFunction> & { pythonPath: string };

/** Makes a function, or replaces the code and all settings of the one that there is. */
export async function deployFunction(
  aws: HeldAws,
  asked: FunctionAsked,
): Promise<{ functionArn: string; updated: boolean }> {
  const { functionName: FunctionName, region, runtime, architecture = 'x86_64' } = asked;
  // An uploaded zip may come without code to search, and then only the environment variable can
  // ask for the layer.
  const powertoolsLayer =
    codeUsesPowertools(asked.code ?? '') || !!asked.environment?.POWERTOOLS_SERVICE_NAME;
  const ZipFile = await packageOf(asked, powertoolsLayer);
  const layers = powertoolsLayer
    ? [(await resolvePowertoolsLayerArn(await aws.ssm(), region, runtime, architecture)).arn]
    : [];
  const configuration = buildLambdaUpdateConfiguration({ ...asked, layers });
  const lambda = await aws.lambda();
  const updated = !!(await ifThere(lambda.getFunction({ FunctionName })));
  let functionArn: string | undefined;
  if (updated) {
    const reply = await lambda.updateFunctionCode({ FunctionName, ZipFile, Architectures: [architecture] });
    functionArn = reply.FunctionArn;
    // Lambda refuses a change while another is in progress, so the new code has to settle before
    // the settings are sent, and these before the function is reported as done.
    await waitForFunction(lambda, FunctionName, { seconds: 60 });
    await lambda.updateFunctionConfiguration(configuration);
    await waitForFunction(lambda, FunctionName, { seconds: 60 });
  } else {
    // The defaults use ||, so a memory size or timeout of 0 counts as not given and becomes 256 MB
    // or 30 seconds.
    const reply = await lambda.createFunction({
      ...configuration,
      Runtime: runtime as Runtime,
      MemorySize: asked.memorySize || 256,
      Timeout: asked.timeout || 30,
      Description: asked.description || configuration.Description,
      Code: { ZipFile },
      Architectures: [architecture],
      PackageType: 'Zip',
      Tags: { CreatedBy: 'Corvane' },
    });
    functionArn = reply.FunctionArn;
  }
  // A new function starts as pending and cannot be relied on to answer calls until it is active.
  await waitForFunction(lambda, FunctionName, { seconds: 60, untilActive: true });
  return { functionArn: functionArn ?? '', updated };
}

async function packageOf(
  { codeZipBase64, code, runtime, architecture, pythonPath }: FunctionAsked,
  powertoolsLayer: boolean,
): Promise<Uint8Array> {
  // A ready zip wins over code, which is then neither required nor packaged.
  if (codeZipBase64) return Buffer.from(codeZipBase64, 'base64');
  requireInput(code, 'No code provided');
  return (await buildLambdaPackage({ runtime, architecture, code, powertoolsLayer, pythonPath })).zip;
}
