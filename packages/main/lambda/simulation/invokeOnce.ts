/*
 * Sends one synchronous invocation to Lambda and decodes the reply for the app. The function name
 * and the size of the payload are checked before a client is asked for, and a middleware on the
 * command keeps the SDK's retries from reaching AWS again.
 */
import { InvokeCommand } from '@aws-sdk/client-lambda';
import type { InvocationResult } from '@corvane/bridge/lambda/invocation.ts';
import { isFilled, requireInput } from '../../requests/inputs.ts';
import { holdAws } from '../holdAws.ts';
import { decodeLambdaInvocationResponse } from '../notifications/invocationResult.ts';
import type { LambdaServices } from '../serviceClients.ts';

/** In bytes. */
const longestPayload = 6 * 1024 * 1024;

/** Calls a function at AWS, and waits for its answer. */
export async function invokeOnce(
  services: LambdaServices,
  { functionName, region, payload }: { functionName: string; region: string; payload: unknown },
): Promise<InvocationResult> {
  const aws = holdAws(services, region);
  requireInput(isFilled(functionName), 'Choose a function first.');
  // A missing payload becomes the text "null", since JSON.stringify(undefined) gives no text that
  // Buffer.from could take.
  const Payload = Buffer.from(JSON.stringify(payload ?? null));
  requireInput(Payload.length <= longestPayload, 'Invocation payload exceeds 6 MB.');
  const command = new InvokeCommand({
    FunctionName: functionName,
    InvocationType: 'RequestResponse',
    LogType: 'Tail',
    Payload,
  });
  // Outlives a single attempt: the SDK's retry step sits earlier in finalizeRequest and calls the
  // middleware below for each attempt, so a later one gets the first error back instead of
  // sending.
  let failure: unknown;
  command.middlewareStack.add(
    (next) => async (args) => {
      // The function may have run although its answer got lost: nobody has asked for a second run.
      if (failure) throw failure;
      try {
        return await next(args);
      } catch (error) {
        failure = error;
        throw error;
      }
    },
    { name: 'corvaneSendOnce', step: 'finalizeRequest', priority: 'low' },
  );
  const lambda = await aws.lambda();
  return decodeLambdaInvocationResponse(await lambda.send(command));
}
