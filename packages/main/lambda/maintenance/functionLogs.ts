/*
 * Reads a function's log events in two steps: Lambda tells which log group the function writes to,
 * then CloudWatch Logs is searched there. A log group that does not exist yet counts as an empty
 * log with a note, not as a failure.
 */
import type { CloudWatchLogs } from '@aws-sdk/client-cloudwatch-logs';
import type { Lambda } from '@aws-sdk/client-lambda';
import type { InputOf } from '@corvane/bridge/declare.ts';
import type { LambdaLogs, maintenanceRequests } from '@corvane/bridge/lambda/maintenance.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import { numberWithin } from '../../requests/inputs.ts';
import { functionNameFromArn } from './functionNameFromArn.ts';

type LogsAsked = Omit<InputOf<typeof maintenanceRequests.lambdaBuilderGetFunctionLogs>, 'region'>;

const hour = 3_600_000;
const limitWithin = numberWithin(1, 1000, Math.round);

/** What a function has written, where it writes that. */
export async function readFunctionLogs(
  { lambda, logs }: { lambda: Lambda; logs: CloudWatchLogs },
  { startTime, endTime, filterPattern, nextToken, limit, ...asked }: LogsAsked,
): Promise<LambdaLogs> {
  const FunctionName = functionNameFromArn(asked.functionName);
  // Declared outside the try block because the catch branch returns it too: it names the
  // configured group if that was read, otherwise this default one.
  let logGroupName = `/aws/lambda/${FunctionName}`;
  try {
    const { LoggingConfig } = await lambda.getFunctionConfiguration({ FunctionName });
    logGroupName = LoggingConfig?.LogGroup || logGroupName;
    // Without a start time the search covers the last hour. A filter that is an empty string is
    // left out of the request, and nextToken from one reply asks for the next page.
    const found = await logs.filterLogEvents({
      logGroupName,
      startTime: startTime ?? Date.now() - hour,
      endTime,
      filterPattern: filterPattern || undefined,
      nextToken,
      limit: limitWithin(limit, 200),
    });
    const events = (found.events ?? []).map(({ eventId, timestamp = 0, message = '', logStreamName }) => ({
      id: eventId,
      timestamp,
      message,
      logStreamName,
    }));
    return { logGroupName, events, nextToken: found.nextToken };
  } catch (error) {
    // CloudWatch Logs answers with this code until the group exists. Any other error, such as a
    // denied look-up, goes on to the caller.
    if (!hasCode(error, 'ResourceNotFoundException')) throw error;
    const note = 'No logs yet. The log group is created on the first invocation.';
    return { logGroupName, events: [], note };
  }
}
