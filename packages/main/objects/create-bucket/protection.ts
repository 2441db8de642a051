import {
  GetBucketEncryptionCommand,
  GetBucketVersioningCommand,
  GetObjectLockConfigurationCommand,
  PutBucketEncryptionCommand,
  PutBucketVersioningCommand,
} from '@aws-sdk/client-s3';
import { requireTakenOver, type StageWork } from './newBucket.ts';

/** Keeps earlier versions, which a lock needs as well. */
export const setVersioning: StageWork = async ({ client, bucketName: Bucket, options, isCompatible }) => {
  const { objectLockEnabled, versioningEnabled } = options;
  if (objectLockEnabled !== true && versioningEnabled !== true) return 'skipped';
  const VersioningConfiguration = { Status: 'Enabled' as const };
  await client().send(new PutBucketVersioningCommand({ Bucket, VersioningConfiguration }));
  const { Status } = await client().send(new GetBucketVersioningCommand({ Bucket }));
  requireTakenOver(Status === 'Enabled', 'Versioning verification did not return Enabled.');
  // Compatible servers may overlook that the bucket was asked for with a lock, which it can never get later.
  if (objectLockEnabled === true && isCompatible) {
    const lock = await client().send(new GetObjectLockConfigurationCommand({ Bucket }));
    requireTakenOver(
      lock.ObjectLockConfiguration?.ObjectLockEnabled === 'Enabled',
      'Object Lock verification did not return Enabled.',
    );
  }
  return 'success';
};

/** Encrypts what comes without a wish of its own. */
export const setEncryption: StageWork = async ({ client, bucketName: Bucket, options }) => {
  const { type, kmsKeyArn } = options.defaultEncryption ?? { type: 'NONE' };
  if (type === 'NONE') return 'skipped';
  const isKms = type === 'SSE-KMS';
  const algorithm = isKms ? 'aws:kms' : 'AES256';
  const rule = {
    ApplyServerSideEncryptionByDefault: {
      SSEAlgorithm: algorithm,
      ...(isKms && kmsKeyArn && { KMSMasterKeyID: kmsKeyArn }),
    },
    ...(isKms && { BucketKeyEnabled: true }),
  } as const;
  const ServerSideEncryptionConfiguration = { Rules: [rule] };
  await client().send(new PutBucketEncryptionCommand({ Bucket, ServerSideEncryptionConfiguration }));
  const reply = await client().send(new GetBucketEncryptionCommand({ Bucket }));
  const [found] = reply.ServerSideEncryptionConfiguration?.Rules ?? [];
  const { SSEAlgorithm, KMSMasterKeyID } = found?.ApplyServerSideEncryptionByDefault ?? {};
  requireTakenOver(SSEAlgorithm === algorithm, `Encryption verification did not return ${algorithm}.`);
  // For another name of a key, S3 may answer with the ARN.
  const isArn = kmsKeyArn?.includes(':key/');
  requireTakenOver(
    !isArn || KMSMasterKeyID === kmsKeyArn,
    'Encryption verification returned a different KMS key.',
  );
  return 'success';
};
