/*
 * Reads a bucket's default encryption and changes it. A change reads the rules, lays the choice
 * over the first, writes all of them back and reads again to compare. It ends in the encryption
 * found, in a warning when the second read fails, or in a refusal when S3 shows something else.
 * Reading and writing are separate requests, so changes to one bucket must not overlap;
 * registerEncryption runs them in turn.
 */
import {
  GetBucketEncryptionCommand,
  PutBucketEncryptionCommand,
  type S3Client,
  type ServerSideEncryptionRule,
} from '@aws-sdk/client-s3';
import type { DefaultEncryption, EncryptionChange } from '@corvane/bridge/bucket-settings/encryption.ts';
import { extractAwsErrorCode, hasCode } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { refuse } from '../../requests/answer.ts';
import { refuseListOrPage } from '../../s3/settings/refuseReply.ts';
import type { ChosenEncryption } from './encryptionChoice.ts';

/** Nothing when the bucket has no setting. */
export async function readDefaultEncryption(
  client: S3Client,
  bucketName: string,
): Promise<DefaultEncryption | null> {
  const [rule] = await readRules(client, bucketName);
  const { SSEAlgorithm, KMSMasterKeyID } = rule?.ApplyServerSideEncryptionByDefault ?? {};
  // A rule may be there without naming an algorithm, and then counts as no setting.
  if (!SSEAlgorithm) return null;
  return {
    algorithm: SSEAlgorithm,
    kmsKeyId: KMSMasterKeyID || undefined,
    bucketKeyEnabled: rule?.BucketKeyEnabled === true,
  };
}

/** Changes what is chosen in the bucket's rule, which may say more, and looks whether S3 has taken it over. */
export async function changeDefaultEncryption(
  client: () => S3Client,
  bucketName: string,
  chosen: ChosenEncryption,
): Promise<EncryptionChange> {
  // When this read fails, the error leaves the function before anything is written, so an unknown
  // rule is never overwritten.
  const [rule, ...others] = await readRules(client(), bucketName);
  // The choice wins even where it is undefined: an earlier BucketKeyEnabled of true is dropped
  // from the rule, while fields that the choice does not name stay.
  await client().send(
    new PutBucketEncryptionCommand({
      Bucket: bucketName,
      ServerSideEncryptionConfiguration: { Rules: [{ ...rule, ...chosen }, ...others] },
    }),
  );
  let encryption: DefaultEncryption | null;
  try {
    // The change is made by now, so a failure from here on is a warning beside success, not an
    // error.
    encryption = await readDefaultEncryption(client(), bucketName);
  } catch (error) {
    const reason = messageOf(error) || extractAwsErrorCode(error);
    return {
      success: true,
      warning: `S3 accepted the change, but the default encryption could not be read back: ${reason}`,
    };
  }
  if (encryption && isAsChosen(encryption, chosen)) return { success: true, encryption };
  const text =
    'S3 accepted the change but the read-back shows a different default encryption. Review it before retrying.';
  return { ...refuse(text, 'VerificationFailed'), encryption };
}

/** S3 knows one rule for each bucket. */
async function readRules(client: S3Client, bucketName: string): Promise<ServerSideEncryptionRule[]> {
  const get = new GetBucketEncryptionCommand({ Bucket: bucketName });
  // Without this, a server that ignores the query and lists its objects would pass for a bucket
  // without a setting.
  get.middlewareStack.use(refuseListOrPage());
  try {
    const reply = await client.send(get);
    return reply.ServerSideEncryptionConfiguration?.Rules ?? [];
  } catch (error) {
    if (hasCode(error, 'ServerSideEncryptionConfigurationNotFoundError')) return [];
    throw error;
  }
}

function isAsChosen(
  { algorithm, kmsKeyId, bucketKeyEnabled }: DefaultEncryption,
  { ApplyServerSideEncryptionByDefault: wanted, BucketKeyEnabled }: ChosenEncryption,
): boolean {
  // For another name of a key, S3 may answer with the ARN.
  const isArn = wanted.KMSMasterKeyID?.includes(':key/');
  // A key is compared only when it was chosen by its key ARN. For "alias/photos" or a bare key ID,
  // whatever key S3 names is accepted. An undefined Bucket Key is not compared either.
  return (
    algorithm === wanted.SSEAlgorithm &&
    (!isArn || kmsKeyId === wanted.KMSMasterKeyID) &&
    (BucketKeyEnabled === undefined || bucketKeyEnabled === BucketKeyEnabled)
  );
}
