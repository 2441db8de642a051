import type { ReadOptions } from '../../requests/index.ts';
import { useBucketVersioning } from './useBucketVersioning.ts';

interface VersionHistory {
  state: 'history' | 'error' | 'off' | 'loading';
  /** It is asked for, and may be another one by then. */
  isReading: boolean;
  /** Why it could not be read. */
  error: Error | null;
  retry: () => void;
}

/** Whether a bucket has versions to show. One that stopped keeping them still has the earlier ones. */
export function useVersionHistory(bucketName: string, options?: ReadOptions): VersionHistory {
  const reading = useBucketVersioning(bucketName, options);
  return {
    state: stateOf(reading),
    isReading: reading.isFetching,
    error: reading.error,
    retry: reading.refetch,
  };
}

function stateOf(reading: ReturnType<typeof useBucketVersioning>): VersionHistory['state'] {
  if (reading.isPending) return 'loading';
  if (!reading.isLoadingError && reading.data.status !== 'Disabled') return 'history';
  return reading.error ? 'error' : 'off';
}
