/*
 * Holds the error that marks a function as unfit for redeploy, and the checks on its configuration
 * that throw it. The type matters: registerRedeploy.ts tells a refusal from other failures with
 * instanceof, so a passing fault must not be thrown as one.
 */
import type { FunctionConfiguration } from '@aws-sdk/client-lambda';
import { LAMBDA_RUNTIMES } from '@corvane/bridge/lambda/runtimes.ts';
import { MAX_DIRECT_ZIP_BYTES } from '../packaging/packFolder.ts';

/** A deploy could not make this function again as it is. */
export class RedeployRefusal extends Error {}

const runtimes = LAMBDA_RUNTIMES.map(({ runtime }) => runtime);

/** Fails for a function that the builder could not have made. */
export function refuseConfiguration(functionName: string, found: FunctionConfiguration): void {
  // A missing CodeSize counts as 0 and passes the size check.
  const { PackageType, Runtime, CodeSize = 0 } = found;
  if (PackageType === 'Image') {
    throw new RedeployRefusal(
      `${functionName} is a container image; Lambda Builder deploys ZIP packages only.`,
    );
  }
  if (!runtimes.some((runtime) => runtime === Runtime)) {
    throw new RedeployRefusal(
      `${functionName} uses ${Runtime || 'an unknown runtime'}; Lambda Builder deploys ${runtimes.join(', ')}.`,
    );
  }
  if (CodeSize > MAX_DIRECT_ZIP_BYTES) {
    // A megabyte is 1024 × 1024 bytes here, so 62914560 bytes are shown as 60.0 MB.
    const megabytes = (CodeSize / 1024 ** 2).toFixed(1);
    throw new RedeployRefusal(
      `${functionName}'s package is ${megabytes} MB; Lambda Builder uploads packages up to 50 MB directly.`,
    );
  }
}
