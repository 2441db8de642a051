import type { DefaultEncryption, EncryptionChoice } from '@corvane/bridge/bucket-settings/encryption.ts';
import { type EncryptionAlgorithm, isEncryptionAlgorithm } from './describeEncryption.ts';

/** What the user is choosing. What does not fit the algorithm is kept for when he changes his mind. */
export interface EncryptionForm {
  algorithm: EncryptionAlgorithm;
  key: string;
  bucketKey: boolean;
}

/** Begins with what the bucket has. */
export function beginEncryptionForm(current: DefaultEncryption | null): EncryptionForm {
  const { algorithm = '', kmsKeyId = '', bucketKeyEnabled = true } = current ?? {};
  return {
    algorithm: isEncryptionAlgorithm(algorithm) ? algorithm : 'AES256',
    key: kmsKeyId,
    bucketKey: algorithm !== 'aws:kms' || bucketKeyEnabled,
  };
}

/** Only what S3 takes together with the algorithm. */
export function chosenEncryption({ algorithm, key, bucketKey }: EncryptionForm): EncryptionChoice {
  if (algorithm === 'AES256') return { algorithm };
  const kmsKeyId = key.trim();
  return {
    algorithm,
    ...(kmsKeyId && { kmsKeyId }),
    ...(algorithm === 'aws:kms' && { bucketKeyEnabled: bucketKey }),
  };
}
