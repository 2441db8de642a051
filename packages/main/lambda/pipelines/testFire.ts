/*
 * Invokes a Lambda function with a made-up S3 event and waits for its answer. Confirmation, the
 * profile's permission and the input are checked in that order, all before a client is asked for.
 * Once invoked, the outcome is audited whether the function succeeds, throws or can't be reached.
 */
import type { TestFire, TestFireResult } from '@corvane/bridge/lambda/pipelines.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { requireConfirmation, requireInput } from '../../requests/inputs.ts';
import { activeProfile } from '../../workbench/index.ts';
import { holdAws } from '../holdAws.ts';
import type { LambdaServices } from '../serviceClients.ts';
import { createS3TestEvent } from './s3TestEvent.ts';

const operation = 'Test-fire S3 event';
/**
 * Takes `tell`, `tell:$LATEST` or a full function ARN, but not `two words`.
 */
const functionNameOrArn =
  /^(arn:[\w-]+:lambda:[a-z0-9-]+:\d{12}:function:)?[\w-]{1,64}(:(\$LATEST|[\w-]+))?$/;

/** Calls a function with a made-up event of a bucket, which runs it as a real one does. */
export async function testFire(
  services: LambdaServices,
  { region, bucket, key, functionName, confirm }: TestFire,
): Promise<TestFireResult | { success: false; allowed: false; code: string; error: string }> {
  const { workbench } = services;
  requireConfirmation(confirm, 'Confirm before invoking the target Lambda');
  const profile = activeProfile(workbench);
  const check = workbench.profiles.check(profile, operation, profile);
  if (!check.allowed) return { success: false, ...check };
  requireInput(functionNameOrArn.test(String(functionName)), 'Choose a valid Lambda function name or ARN');
  // Built before the client is fetched, so an invalid key throws with nothing sent or recorded.
  const event = createS3TestEvent({ region, bucket, key });

  const record = (status: 'success' | 'failed', detail?: string) =>
    workbench.audit.append({
      profile,
      operation,
      resource: `${bucket}/${key} → ${functionName}`,
      status,
      detail,
    });
  const lambda = await holdAws(services, region).lambda();
  const reply = await lambda
    .invoke({
      FunctionName: functionName,
      InvocationType: 'RequestResponse',
      LogType: 'Tail',
      Payload: JSON.stringify(event),
    })
    .catch((error) => {
      // Recorded, then thrown again: the caller turns the error into an answer.
      record('failed', messageOf(error));
      throw error;
    });
  const { FunctionError: functionError, StatusCode: statusCode, Payload = [], LogResult = '' } = reply;
  // Lambda answers with status 200 even when the handler threw, so `FunctionError` alone decides
  // between success and failure.
  record(functionError ? 'failed' : 'success', functionError);
  return {
    success: !functionError,
    statusCode,
    functionError,
    payload: Buffer.from(Payload).toString(),
    logs: Buffer.from(LogResult, 'base64').toString(),
    event,
  };
}
