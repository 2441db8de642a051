import type { DefaultEncryption, EncryptionChoice } from '@corvane/bridge/bucket-settings/encryption.ts';

/** What can be chosen, in the order in which it is offered. */
export const encryptionAlgorithmLabels = {
  AES256: 'SSE-S3 (Amazon S3 managed keys)',
  'aws:kms': 'SSE-KMS (AWS KMS keys)',
  'aws:kms:dsse': 'DSSE-KMS (dual-layer, AWS KMS keys)',
} as const;

export type EncryptionAlgorithm = keyof typeof encryptionAlgorithmLabels;

/** S3 may report others that are newer than this program. */
export function isEncryptionAlgorithm(algorithm: string): algorithm is EncryptionAlgorithm {
  return Object.hasOwn(encryptionAlgorithmLabels, algorithm);
}

/** One line on how a bucket encrypts; `null` stands for one without the setting. */
export function describeDefaultEncryption(encryption: DefaultEncryption | null): string {
  if (!encryption) return 'SSE-S3 (applied by AWS by default)';
  const { algorithm, bucketKeyEnabled } = encryption;
  if (!isEncryptionAlgorithm(algorithm)) return algorithm;
  const parts: string[] = [encryptionAlgorithmLabels[algorithm]];
  if (algorithm !== 'AES256') parts.push(describeKey(encryption, 'AWS managed key aws/s3'));
  if (algorithm === 'aws:kms') parts.push(`Bucket Key ${bucketKeyEnabled ? 'on' : 'off'}`);
  return parts.join(' · ');
}

/** What the user should know before a bucket encrypts in this way. */
export function encryptionCostNotes(encryption: EncryptionChoice): string[] {
  const key = describeKey(encryption, 'the AWS managed key aws/s3');
  const notes = [
    'Applies to objects written after the change; existing objects keep their current encryption.',
  ];
  switch (encryption.algorithm) {
    case 'AES256':
      return [...notes, 'SSE-S3 (Amazon S3 managed keys) has no additional charge.'];
    case 'aws:kms':
      return [
        ...notes,
        `SSE-KMS with ${key}: uploads and downloads call AWS KMS, which bills per request; writers and readers need kms:GenerateDataKey / kms:Decrypt on the key.`,
        encryption.bucketKeyEnabled === false
          ? 'S3 Bucket Key off: every object request calls KMS.'
          : 'S3 Bucket Key on: S3 reuses a bucket-level key, which cuts KMS request traffic and cost.',
      ];
    case 'aws:kms:dsse':
      return [
        ...notes,
        `DSSE-KMS with ${key}: two layers of encryption; adds a per-GB DSSE-KMS charge on top of KMS request charges. S3 Bucket Keys are not supported.`,
      ];
    default:
      return notes;
  }
}

function describeKey({ kmsKeyId }: EncryptionChoice, managed: string): string {
  return kmsKeyId ? `key ${kmsKeyId}` : managed;
}
