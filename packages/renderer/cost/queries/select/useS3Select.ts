/*
 * Sends a query over the bridge, reads the returned records as text and adds the time taken. The
 * review describes the object, formats and compression to the user, who can decline it.
 */
import type { SelectFailure, SelectQuery } from '@corvane/bridge/cost/queries.ts';
import { useChange } from '../../../requests/index.ts';

/** What a query has found, and in how many milliseconds. */
export interface Selected {
  success: true;
  records: string;
  format: 'CSV' | 'JSON';
  truncated: boolean;
  elapsed: number;
}

/** Runs a query on an object. */
export function useS3Select() {
  return useChange({
    async request(query: SelectQuery): Promise<Selected | SelectFailure> {
      const start = performance.now();
      const reply = await api.s3Select(query);
      // A failure has no records to read, so it is handed back unchanged, and SelectProblem later
      // takes its details from it.
      if (!reply.success) return reply;
      const records = await reply.records.text();
      // The time includes reading the text, not just the call, and is fractional; SelectOutcome
      // rounds it.
      return { ...reply, records, elapsed: performance.now() - start };
    },
    reason: 'The server gave no reason.',
    name: 'S3 Select',
    review: ({ bucketName, key, inputFormat, compressionType, outputFormat }) => ({
      operation: 's3-select',
      resource: `s3://${bucketName}/${key}`,
      details: [
        `Input: ${inputFormat}${compressionType ? ` · ${compressionType}` : ''}`,
        `Output: ${outputFormat}`,
        'Compressed bytes scanned and bytes returned are known only after execution.',
      ],
    }),
  });
}
