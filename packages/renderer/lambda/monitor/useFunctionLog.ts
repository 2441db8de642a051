import { answerOf } from '../../answers/answerOf.ts';
import { dataOf, useRead } from '../../requests/index.ts';
import { functionPlaceOf } from '../functionPlace.ts';
import { type FollowedLog, readLog, readOn } from './followedLog.ts';
import type { ReadLogPage } from './readNewestEvents.ts';

/** What is shown of a function's log. */
export interface LogChoice {
  /** How far back. */
  minutes: number;
  /** As CloudWatch understands it; all events when it is empty. */
  filterPattern: string;
  /** Whether new events are added as they come. */
  isLive: boolean;
}

/** Reads the newest events of a function's log, and while it is live those that come. */
export function useFunctionLog(functionArn: string, { minutes, filterPattern, isLive }: LogChoice) {
  const readPage: ReadLogPage = (asked) =>
    answerOf(
      api.lambdaBuilderGetFunctionLogs({
        ...asked,
        functionName: functionArn,
        region: functionPlaceOf(functionArn).region,
        filterPattern: filterPattern || undefined,
      }),
      'Could not load logs',
    );
  const key = ['functionLog', functionArn, minutes, filterPattern];
  const reading = useRead({ key, request: () => readLog(readPage, minutes), staleTime: 0 });
  const read = dataOf(reading);
  const following = useRead({
    // Who reads the log anew follows it from there.
    key: [...key, read?.readAt],
    request: () => readOn(readPage, log!),
    enabled: isLive && read !== undefined,
    refetchInterval: 5000,
    gcTime: 0,
    retries: 0,
  });
  const log: FollowedLog | undefined = dataOf(following) ?? read;
  return { reading, following, log };
}
