import type { DeleteBucketPolicyCommand, S3Client } from '@aws-sdk/client-s3';
import { lookBeforeRepeating } from '../objects/index.ts';
import { sendOrFind } from '../sendOrFind.ts';

/** Any command that writes or removes a setting. */
interface Replacement {
  input: { Bucket: string | undefined };
  middlewareStack: object;
}

interface Looks {
  /** Fails where others have written since: theirs would be lost when the client repeats the command by itself. */
  look: () => Promise<unknown>;
  isMade: () => Promise<boolean>;
}

/** Puts something else in the place of a whole setting, or nothing. A lost answer is settled as `sendOrFind` does. */
export async function replaceSetting(
  client: () => S3Client,
  replacement: Replacement,
  { look, isMade }: Looks,
): Promise<void> {
  // All of them are sent alike, and to the compiler each is a kind of its own.
  const command = replacement as DeleteBucketPolicyCommand;
  command.middlewareStack.use(lookBeforeRepeating(look));
  await sendOrFind(() => client().send(command), isMade);
}
