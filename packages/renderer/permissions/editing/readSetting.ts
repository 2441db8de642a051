import type { RefetchOptions } from '@tanstack/react-query';
import type { ReactNode } from 'react';

/** What was read of a bucket, and how that is done again. */
export interface ReadSetting<Data> {
  bucketName: string;
  data: Data;
  refetch: (
    options?: RefetchOptions,
  ) => Promise<{ data?: Data | undefined; error: Error | null; isError: boolean }>;
}

/** For what shows a setting once it was read, or why it could not be. */
export interface ReadingProps<Read> {
  bucketName: string;
  className?: string;
  /** Draws its editor. */
  children: (read: Read) => ReactNode;
}
