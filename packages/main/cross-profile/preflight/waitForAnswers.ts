import { HeadBucketCommand } from '@aws-sdk/client-s3';
import type { AccountClients, LastingWork } from '../../connections/index.ts';
import type { RequiredTransfer } from '../request/requiredTransfer.ts';

/** Waits until both sides answer something. What is wrong then, the checks tell. */
export async function waitForAnswers(
  accounts: AccountClients,
  { source, destination }: RequiredTransfer,
  work: LastingWork,
): Promise<void> {
  const waits = [source, destination].map(async (side) => {
    const client = await accounts.createLastingClient(side, work);
    await client.send(new HeadBucketCommand({ Bucket: side.bucket })).finally(() => client.destroy());
  });
  await Promise.allSettled(waits);
}
