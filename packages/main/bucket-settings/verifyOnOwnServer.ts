import type { S3Client } from '@aws-sdk/client-s3';
import { codedError } from '../codedError.ts';

/**
 * Looks whether a server of one's own has made the change that it was sent: some say yes to what they do not know, or keep
 * something else. `otherwise` is for the user.
 */
export async function verifyOnOwnServer(
  client: () => S3Client,
  isMade: () => Promise<boolean>,
  otherwise: string,
): Promise<void> {
  if (client().config.isCustomEndpoint && !(await isMade()))
    throw codedError('VerificationFailed', otherwise);
}
