import type { S3Client } from '@aws-sdk/client-s3';
import { codedError } from '../codedError.ts';
import { sendOrFind } from '../sendOrFind.ts';

/**
 * Sends a change as `sendOrFind` does, and looks in any case whether a server of one's own has made it: some say yes to what
 * they do not know, or keep something else. `otherwise` is for the user.
 */
export async function sendAndVerify(
  client: () => S3Client,
  send: (client: S3Client) => Promise<unknown>,
  isMade: () => Promise<boolean>,
  otherwise: string,
): Promise<void> {
  await sendOrFind(() => send(client()), isMade);
  if (client().config.isCustomEndpoint && !(await isMade()))
    throw codedError('VerificationFailed', otherwise);
}
