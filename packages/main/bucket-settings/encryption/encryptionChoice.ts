import type { ServerSideEncryptionByDefault, ServerSideEncryptionRule } from '@aws-sdk/client-s3';
import type { EncryptionChoice } from '@corvane/bridge/bucket-settings/encryption.ts';
import { codedError } from '../../codedError.ts';
import { isRecord } from '../../isRecord.ts';

/** What of a bucket's rule the user decides. */
export interface ChosenEncryption extends ServerSideEncryptionRule {
  ApplyServerSideEncryptionByDefault: ServerSideEncryptionByDefault;
  /** Named also where there is none, so that an earlier one goes. */
  BucketKeyEnabled: boolean | undefined;
}

const aliasName = 'alias/[A-Za-z0-9/_-]+';
const keyOfManyRegions = 'mrk-[0-9a-f]{32}';

/** A key or an alias, by its ARN or by its name alone. */
const kmsKeyReference = new RegExp(
  `^(arn:aws[a-z-]*:kms:[a-z0-9-]+:\\d{12}:(key/([0-9a-f-]{36}|${keyOfManyRegions})|${aliasName})` +
    `|[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}|${keyOfManyRegions}|${aliasName})$`,
);

/** Puts what the window has sent into the form of S3, and refuses what S3 cannot do. */
export function readEncryptionChoice(sent: EncryptionChoice): ChosenEncryption {
  const { algorithm, kmsKeyId, bucketKeyEnabled } = isRecord(sent) ? sent : ({} as Partial<EncryptionChoice>);
  const key = String(kmsKeyId ?? '').trim();
  if (algorithm !== 'AES256' && algorithm !== 'aws:kms' && algorithm !== 'aws:kms:dsse') {
    throw invalid('Choose SSE-S3 (AES256), SSE-KMS (aws:kms) or DSSE-KMS (aws:kms:dsse)');
  }
  if (key && algorithm === 'AES256') throw invalid('A KMS key applies only to SSE-KMS or DSSE-KMS');
  if (key && !kmsKeyReference.test(key)) {
    throw invalid('Enter a KMS key ARN, key ID, alias ARN or alias/name');
  }
  if (algorithm === 'aws:kms:dsse' && bucketKeyEnabled === true) {
    throw invalid('S3 Bucket Keys are not supported with DSSE-KMS');
  }
  return {
    ApplyServerSideEncryptionByDefault: { SSEAlgorithm: algorithm, KMSMasterKeyID: key || undefined },
    BucketKeyEnabled: algorithm === 'aws:kms' ? bucketKeyEnabled !== false : undefined,
  };
}

const invalid = (message: string) => codedError('InvalidParameter', message);
