import type { DeployParams } from './deployParams.ts';
import { isNodeRuntime } from './runtimes.ts';

type Named = Pick<DeployParams, 'functionName' | 'bucketName' | 'region' | 'runtime' | 'enablePowertools'>;

/** The variables that a deployment gives a function by itself. The user's own of these names take their place. */
export function managedEnvironment(params: Named): Record<string, string> {
  return {
    BUCKET_NAME: params.bucketName,
    REGION: params.region,
    ...(params.enablePowertools && {
      POWERTOOLS_SERVICE_NAME: params.functionName,
      POWERTOOLS_METRICS_NAMESPACE: 'S3Events',
      LOG_LEVEL: 'INFO',
    }),
    ...(isNodeRuntime(params.runtime) && { NODE_OPTIONS: '--enable-source-maps' }),
  };
}
