import type { ReadOptions } from '../../requests/index.ts';
import { useBucketVersioning } from './useBucketVersioning.ts';

type VersionHistory = 'history' | 'error' | 'off' | 'loading';

/** Whether a bucket has versions to show. One that stopped keeping them still has the earlier ones. */
export function useVersionHistory(bucketName: string, options?: ReadOptions): VersionHistory {
  const reading = useBucketVersioning(bucketName, options);
  if (reading.isPending) return 'loading';
  if (!reading.isLoadingError && reading.data.status !== 'Disabled') return 'history';
  return reading.error ? 'error' : 'off';
}
