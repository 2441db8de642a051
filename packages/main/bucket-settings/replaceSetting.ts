import type { DeleteBucketPolicyCommand, S3Client } from '@aws-sdk/client-s3';
import { codedError } from '../codedError.ts';
import { lookBeforeRepeating } from '../objects/index.ts';
import { sendOrFind } from '../sendOrFind.ts';

/** Any command that writes or removes a setting. */
interface Replacement {
  input: { Bucket: string | undefined };
  middlewareStack: object;
}

interface Looks {
  isMade: () => Promise<boolean>;
  /** Fails where others have written since: theirs would be lost when the client repeats the command by itself. */
  look?: () => Promise<unknown>;
  /** For the user, where a server of one's own says that all went well, and has made something else of it. */
  otherwise?: string;
}

/** Puts something else in the place of a whole setting, or nothing. A lost answer is settled as `sendOrFind` does. */
export async function replaceSetting(
  client: () => S3Client,
  replacement: Replacement,
  { isMade, look, otherwise }: Looks,
): Promise<void> {
  // All of them are sent alike, and to the compiler each is a kind of its own.
  const command = replacement as DeleteBucketPolicyCommand;
  if (look) command.middlewareStack.use(lookBeforeRepeating(look));
  await sendOrFind(() => client().send(command), isMade);
  if (otherwise && client().config.isCustomEndpoint && !(await isMade()))
    throw codedError('VerificationFailed', otherwise);
}
