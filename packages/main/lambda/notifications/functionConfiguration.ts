/*
 * Turns a function's settings into the input of Lambda's configuration update, with a fallback for
 * each optional setting that is absent.
 */
import type { Runtime } from '@aws-sdk/client-lambda';

interface FunctionUpdate {
  functionName: string;
  roleArn: string;
  runtime: string;
  handler: string;
  memorySize?: number | undefined;
  timeout?: number | undefined;
  description?: string | undefined;
  enableXray?: boolean | undefined;
  environment?: Record<string, string> | undefined;
  layers?: string[] | undefined;
}

/** All settings of a function, so that none stays from before. */
export function buildLambdaUpdateConfiguration(update: FunctionUpdate) {
  // The `??` fallbacks replace only null and undefined, so an empty description goes out as given.
  // Absent layers go out as `[]`, which detaches those the function has.
  return {
    FunctionName: update.functionName,
    Role: update.roleArn,
    Runtime: update.runtime as Runtime,
    Handler: update.handler,
    MemorySize: update.memorySize ?? 256,
    Timeout: update.timeout ?? 30,
    Description: update.description ?? 'Created by Corvane Lambda Builder',
    TracingConfig: { Mode: update.enableXray ? ('Active' as const) : ('PassThrough' as const) },
    Environment: { Variables: update.environment ?? {} },
    Layers: update.layers ?? [],
  };
}
