import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { type Query, useIsFetching, useQueryClient } from '@tanstack/react-query';

/** Reads anew what is known of an object, in each of the Inspector's sections. */
export function useObjectRefresh({ bucketName, key }: ObjectAddress) {
  const queryClient = useQueryClient();
  const predicate = ({ queryKey: [, bucket, object] }: Query) => bucket === bucketName && object === key;
  return {
    refresh: () => void queryClient.invalidateQueries({ predicate }),
    isReading: useIsFetching({ predicate }) > 0,
  };
}
