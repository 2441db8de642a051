import type { Query, QueryClient } from '@tanstack/react-query';

/**
 * Forgets what was read of a bucket that is gone: another one can get its name. What the window still shows of it is not
 * read again, only marked as old.
 */
export function forgetBucket(queryClient: QueryClient, bucketName: string): void {
  const predicate = ({ queryKey }: Query) => queryKey[1] === bucketName;
  queryClient.removeQueries({ predicate, type: 'inactive' });
  void queryClient.invalidateQueries({ predicate, refetchType: 'none' });
}
