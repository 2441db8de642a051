import type { ServerSideEncryptionByDefault, ServerSideEncryptionRule } from '@aws-sdk/client-s3';
import type { EncryptionChoice } from '@corvane/bridge/bucket-settings/encryption.ts';
import { requireInput } from '../../requests/inputs.ts';
import { isRecord } from '../../requests/isRecord.ts';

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
  requireInput(
    algorithm === 'AES256' || algorithm === 'aws:kms' || algorithm === 'aws:kms:dsse',
    'Choose SSE-S3 (AES256), SSE-KMS (aws:kms) or DSSE-KMS (aws:kms:dsse)',
  );
  requireInput(!key || algorithm !== 'AES256', 'A KMS key applies only to SSE-KMS or DSSE-KMS');
  requireInput(!key || kmsKeyReference.test(key), 'Enter a KMS key ARN, key ID, alias ARN or alias/name');
  requireInput(
    algorithm !== 'aws:kms:dsse' || bucketKeyEnabled !== true,
    'S3 Bucket Keys are not supported with DSSE-KMS',
  );
  return {
    ApplyServerSideEncryptionByDefault: { SSEAlgorithm: algorithm, KMSMasterKeyID: key || undefined },
    BucketKeyEnabled: algorithm === 'aws:kms' ? bucketKeyEnabled !== false : undefined,
  };
}
