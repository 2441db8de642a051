import type { CrossProfileTransferJob } from '@corvane/bridge/cross-profile/transferJob.ts';
import type { AccountClients } from '../../connections/index.ts';

/** Has S3 Batch Operations copy what a manifest lists, and answers the id of its job. */
export async function startManagedJob(
  _accounts: AccountClients,
  _job: CrossProfileTransferJob,
  _signal: AbortSignal,
): Promise<string> {
  throw new Error('To be built.');
}
