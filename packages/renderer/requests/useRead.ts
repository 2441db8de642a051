import {
  type QueryKey,
  type UseQueryOptions,
  type UseQueryResult,
  useQuery,
  useQueryClient,
} from '@tanstack/react-query';
import { useLayoutEffect } from 'react';
import { type Answer, answerOf, type Reason, RequestFailure } from '../answers/answerOf.ts';
import { expectConnection, useConnectionKey } from '../connections/index.ts';
import { obstacleOf } from './obstacleOf.ts';

/**
 * A query's result that has `data` only once something was read, which is neither `isPending` nor `isLoadingError`:
 * there is nothing to show or to save before.
 */
type Reading<Result> = Result extends { data: undefined } ? Omit<Result, 'data'> : Result;

type QueryOptions<Reply, Data> = Omit<
  UseQueryOptions<Answer<Reply>, Error, Data>,
  'queryKey' | 'queryFn' | 'retry'
>;

interface Read<Reply, Data> extends QueryOptions<Reply, Data> {
  /** What is read. The Region and the connection are added at its end. */
  key: QueryKey;
  request: (scope: { region: string }) => Promise<Reply>;
  reason?: Reason<Reply>;
  /** The answer is the same in every Region. */
  isGlobal?: boolean;
  /** How many retries follow a failure that may pass. */
  retries?: number;
  /** Shows what has come where the cache has it too. */
  show?: (answer: Answer<Reply>) => void;
  /** Asked for before what else the screen reads, and so gets the connection that is open already. */
  comesFirst?: boolean;
}

/** When a screen wants something that others read, too. */
export interface ReadOptions {
  enabled?: boolean;
  /** For how many milliseconds an earlier answer will do. */
  staleTime?: number;
}

/**
 * Reads something of the active connection, and keeps the answer for that connection and Region. Data is what the
 * request answers once it was done; anything else is an error.
 */
export function useRead<Reply, Data = Answer<Reply>>({
  key,
  request,
  reason,
  isGlobal = false,
  retries = 2,
  show,
  comesFirst = false,
  ...options
}: Read<Reply, Data>) {
  const { region, connection } = useConnectionKey();
  const queryClient = useQueryClient();
  const query = {
    ...options,
    queryKey: [...key, ...(isGlobal ? [] : [region]), connection],
    async queryFn() {
      await expectConnection(connection);
      const answer = await answerOf(request({ region }), reason);
      // The answer may have come from the account that was signed in to meanwhile.
      await expectConnection(connection);
      show?.(answer);
      return answer;
    },
    retry: (failures: number, error: Error) => failures < retries && mayPass(error),
  };
  const result = useQuery(query);
  const { isLoading } = result;
  // `useQuery` itself asks after all of these, from the innermost part of the screen outwards.
  useLayoutEffect(() => {
    if (comesFirst && isLoading) void queryClient.prefetchQuery(query);
  });
  return result as Reading<UseQueryResult<Data>>;
}

/** What a reading has, also while it is read again; nothing before it was read once. */
export function dataOf<Data>(reading: { data: Data } | object): Data | undefined {
  return 'data' in reading ? (reading.data as Data) : undefined;
}

/** A code tells that the server has decided, unless it is too busy or was not reached. */
function mayPass(error: Error): boolean {
  if (!(error instanceof RequestFailure)) return false;
  const obstacle = obstacleOf(error);
  return ['busy', 'unreachable'].includes(obstacle) || (obstacle === 'unknown' && !error.code);
}
