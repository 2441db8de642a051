/*
 * Tells whether code uses Powertools, and finds the ARN of the layer that brings it. The newest
 * version is asked of SSM, and where that yields no ARN, one is put together from the region, the
 * runtime and versions listed here.
 */
import type { SSM } from '@aws-sdk/client-ssm';
import type { Architecture } from '@corvane/bridge/lambda/deployParams.ts';
import { partitionOf } from '../../s3/partitionOf.ts';

interface PowertoolsLayer {
  arn: string;
  /** "fallback" where AWS has not told the newest version. */
  resolvedFrom: 'ssm' | 'fallback';
}

/** By runtime; the others have the newest version known here. */
const FALLBACK_NODE_POWERTOOLS_VERSION: Record<string, number> = { 'nodejs20.x': 22 };
const newestNodeVersion = 49;

export function codeUsesPowertools(code: string): boolean {
  return /@aws-lambda-powertools\/|aws_lambda_powertools/.test(code);
}

/** Finds AWS's own layer with Powertools for a function. */
export async function resolvePowertoolsLayerArn(
  ssm: Pick<SSM, 'getParameter'>,
  region: string,
  runtime: string,
  architecture: Architecture,
): Promise<PowertoolsLayer> {
  const isPython = runtime.startsWith('python');
  // Python layers differ by architecture and runtime, while one TypeScript layer serves all.
  const Name = isPython
    ? `/aws/service/powertools/python/${architecture}/${runtime}/latest`
    : '/aws/service/powertools/typescript/generic/all/latest';
  // A failed lookup does not fail the caller: it leads to the fallback below.
  const found = await ssm.getParameter({ Name }).catch(() => undefined);
  const arn = found?.Parameter?.Value;
  if (arn?.startsWith('arn:')) return { arn, resolvedFrom: 'ssm' };
  const layers = `arn:${partitionOf(region)}:lambda:${region}`;
  // For example, nodejs20.x gets 22 and nodejs24.x gets 49. The Python ARN has its own version and
  // drops the dot, so python3.12 becomes python312.
  const version = FALLBACK_NODE_POWERTOOLS_VERSION[runtime] ?? newestNodeVersion;
  return {
    resolvedFrom: 'fallback',
    arn: isPython
      ? `${layers}:017000801446:layer:AWSLambdaPowertoolsPythonV3-${runtime.replace('.', '')}-${architecture}:36`
      : `${layers}:094274105915:layer:AWSLambdaPowertoolsTypeScriptV2:${version}`,
  };
}
