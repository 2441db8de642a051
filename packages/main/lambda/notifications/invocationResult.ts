import type { InvocationResponse } from '@aws-sdk/client-lambda';
import type { InvocationResult } from '@corvane/bridge/lambda/invocation.ts';

/** Reads what a function has answered, and the end of its log. */
export function decodeLambdaInvocationResponse({
  Payload,
  StatusCode: statusCode,
  FunctionError: functionError,
  LogResult = '',
  ExecutedVersion: executedVersion,
}: InvocationResponse): InvocationResult {
  return {
    success: !functionError,
    statusCode,
    functionError,
    result: parse(Buffer.from(Payload ?? []).toString()),
    logs: Buffer.from(LogResult, 'base64').toString(),
    executedVersion,
    ...(functionError && { error: `Lambda reported ${functionError}.` }),
  };
}

/** What is no JSON stays text. */
function parse(text: string): unknown {
  if (!text) return null;
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}
