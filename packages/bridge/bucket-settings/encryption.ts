import { request } from '../declare.ts';
import type { Answer, CodedFailure } from '../failure.ts';

/** How a bucket encrypts what comes without a wish of its own. */
export interface DefaultEncryption {
  /** "AES256", "aws:kms" or "aws:kms:dsse". */
  algorithm: string;
  kmsKeyId?: string | undefined;
  bucketKeyEnabled: boolean;
}

export type EncryptionChoice = Omit<DefaultEncryption, 'bucketKeyEnabled'> &
  Partial<Pick<DefaultEncryption, 'bucketKeyEnabled'>>;

export type EncryptionChange =
  | { success: true; encryption: DefaultEncryption }
  /** Only the look afterwards failed: nobody knows what S3 has now. */
  | { success: true; warning: string }
  | (CodedFailure & { encryption?: DefaultEncryption | null });

export const encryptionRequests = {
  getBucketEncryption: request<{ bucketName: string }, Answer<{ encryption: DefaultEncryption | null }>>(
    'getBucketEncryption',
    'reads',
  ),
  /** Answers what S3 says afterwards, also when that is not what was asked for. */
  putBucketEncryption: request<
    { bucketName: string; confirm: boolean; encryption: EncryptionChoice },
    EncryptionChange
  >('putBucketEncryption', 'changes'),
};
