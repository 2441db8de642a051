/*
 * Describes to the shared copying helper how default encryption is read, chosen, written and
 * compared. What the user picked for the job goes before what the source has. A KMS key named by
 * the source is only taken over when both sides share their key store; otherwise the user gets a
 * warning and the setting is left out.
 */
import { isDeepStrictEqual } from 'node:util';
import { HeadBucketCommand, type ServerSideEncryption } from '@aws-sdk/client-s3';
import type { DefaultEncryption } from '@corvane/bridge/bucket-settings/encryption.ts';
import { changeDefaultEncryption, readDefaultEncryption } from '../../bucket-settings/index.ts';
import { codedError } from '../../errors/codedError.ts';
import { storageOf } from '../storageOf.ts';
import type { Side, TransferRun } from '../transferRun.ts';
import { type Bucket, bucketOf, copying } from './migratedSetting.ts';

/** How the bucket encrypts what comes without a wish of its own: as the user has chosen for the job, or as the source does. */
export const copyDefaultEncryption = copying<DefaultEncryption>({
  read,
  choose,
  // A change without success is answered, not thrown, so it is turned into an error here.
  // Otherwise it would pass as written.
  async write({ client, bucketName }, { algorithm, kmsKeyId, bucketKeyEnabled }) {
    const change = await changeDefaultEncryption(client, bucketName, {
      ApplyServerSideEncryptionByDefault: {
        SSEAlgorithm: algorithm as ServerSideEncryption,
        KMSMasterKeyID: kmsKeyId,
      },
      BucketKeyEnabled: bucketKeyEnabled || undefined,
    });
    if (!change.success) throw codedError(change.code ?? '', change.error);
  },
  // The bucket key is not compared, so buckets that differ in nothing else count as the same.
  isSame: (found, wanted) => found?.algorithm === wanted.algorithm && found.kmsKeyId === wanted.kmsKeyId,
  // S3 gives new buckets AES256 by itself, so finding it does not show that somebody chose it.
  isUsual: ({ algorithm }) => algorithm === 'AES256',
});

async function read({ client, bucketName }: Bucket): Promise<DefaultEncryption | undefined> {
  return (await readDefaultEncryption(client(), bucketName)) ?? undefined;
}

async function choose(run: TransferRun): Promise<DefaultEncryption | undefined> {
  const { destinationEncryption: algorithm, destinationKmsKeyId: kmsKeyId } = run.job.options;
  // With a choice of the user, neither the source's setting nor the key stores are asked for.
  if (algorithm) return { algorithm, kmsKeyId, bucketKeyEnabled: algorithm === 'aws:kms' };
  const found = await read(bucketOf(run.source));
  // Encryption that names no key is tied to no account, so only a named key leads to the
  // comparison and its requests.
  if (!found?.kmsKeyId || (await haveSameKeys(run))) return found;
  run.warn(
    'Default SSE-KMS encryption was not copied because its source-account key may be unusable in the destination. Select a destination KMS key to apply it safely.',
  );
  return undefined;
}

/** A KMS key is only there for the buckets of its account and its Region, or of its server. */
async function haveSameKeys({ source, destination }: TransferRun): Promise<boolean> {
  return isDeepStrictEqual(await keyStoreOf(source), await keyStoreOf(destination));
}

async function keyStoreOf({ client, location }: Side) {
  const { BucketRegion } = await client.send(new HeadBucketCommand({ Bucket: location.bucket }));
  return [location.expectedBucketOwner, BucketRegion, await storageOf(client)];
}
