import type { DeleteBucketPolicyCommand, S3Client } from '@aws-sdk/client-s3';
import type { S3ControlClient } from '@aws-sdk/client-s3-control';
import type { S3VectorsClient } from '@aws-sdk/client-s3vectors';
import { codedError } from '../../errors/codedError.ts';
import { lookBeforeRepeating } from '../copying/lookBeforeRepeating.ts';
import { sendOrFind } from './sendOrFind.ts';

/** What sends a `Replacement`: S3 Control has the settings of access points, and S3 Vectors those of vector buckets. */
export type SettingsClient = S3Client | S3ControlClient | S3VectorsClient;

/** Any command that writes or removes a setting. */
export interface Replacement {
  input:
    | { Bucket: string | undefined }
    | { AccountId?: string | undefined }
    | { vectorBucketName?: string | undefined };
  middlewareStack: object;
}

interface Looks {
  isMade: () => Promise<boolean>;
  /** Fails where others have written since: theirs would be lost when the client repeats the command by itself. */
  look?: (() => Promise<unknown>) | undefined;
  /** For the user, where a compatible server says that all went well, and has made something else of it. */
  otherwise?: string;
  /** For the user, as in "lifecycle rules". A server may go on telling the earlier ones, and the next change would begin with them. */
  told?: string;
}

/** Puts something else in the place of a whole setting, or nothing. A lost answer is settled as `sendOrFind` does. */
export async function replaceSetting(
  client: () => SettingsClient,
  replacement: Replacement,
  { isMade, look, otherwise, told }: Looks,
): Promise<void> {
  // All commands are sent alike, and to the compiler each is a kind of its own.
  const command = replacement as DeleteBucketPolicyCommand;
  if (look) command.middlewareStack.use(lookBeforeRepeating(look));
  await sendOrFind(() => (client() as S3Client).send(command), isMade);
  const isCustomEndpoint = !!client().config.isCustomEndpoint;
  if (isCustomEndpoint && otherwise) {
    if (!(await isMade())) throw codedError('VerificationFailed', otherwise);
  } else if (told) await untilTold(told, { isMade, look }, isCustomEndpoint);
}

/** In milliseconds, before each look. */
const pauses = [0, 500, 1_000, 2_000, 3_000];

async function untilTold(told: string, { isMade, look }: Looks, isCustomEndpoint: boolean): Promise<void> {
  // Only AWS needs a while. Another server has done nothing.
  for (const pause of isCustomEndpoint ? [0] : pauses) {
    await new Promise((resolve) => setTimeout(resolve, pause));
    try {
      if (await isMade()) return;
      await look?.();
    } catch {
      // The server tells neither the earlier setting nor exactly this one, or cannot be asked: there is nothing to wait for.
      return;
    }
  }
  const outcome = `has accepted the change, but still reports the earlier ${told}.`;
  throw isCustomEndpoint
    ? codedError('VerificationFailed', `The server ${outcome}`)
    : codedError(
        'NotToldYet',
        `S3 ${outcome} AWS can take a few minutes. Look again before you change anything else.`,
      );
}
