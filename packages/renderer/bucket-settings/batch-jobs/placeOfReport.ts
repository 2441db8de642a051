import type { BatchReport } from '@corvane/bridge/bucket-settings/batchJobs.ts';

/** The folder in which S3 makes one for the report of each job. */
export function placeOfReport({ bucket, prefix }: BatchReport): string {
  return [bucket, prefix].filter(Boolean).join('/');
}
