/*
 * Tests readEncryptionChoice by itself, without S3: first the forms in which a KMS key may be
 * named, then the refusals with their messages.
 */
import { expect, test } from 'vitest';
import { readEncryptionChoice } from './encryptionChoice.ts';

const id = '1234abcd-12ab-34cd-56ef-1234567890ab';
/**
 * Sixteen hexadecimal digits twice give the 32 that must follow "mrk-".
 */
const keyOfManyRegions = `mrk-${'1234567890abcdef'.repeat(2)}`;
const arn = (name: string, partition = 'aws') => `arn:${partition}:kms:eu-west-1:111122223333:${name}`;

test.each([
  id,
  keyOfManyRegions,
  'alias/Photos/2026_old-ones',
  arn(`key/${id}`),
  arn(`key/${keyOfManyRegions}`, 'aws-us-gov'),
  arn('alias/photos', 'aws-cn'),
])('a KMS key can be named %s', (name) => {
  // The blank before the name and the line feed after it are cut off. BucketKeyEnabled is
  // undefined for DSSE-KMS, which toEqual does not tell from a missing field.
  expect(readEncryptionChoice({ algorithm: 'aws:kms:dsse', kmsKeyId: ` ${name}\n` })).toEqual({
    ApplyServerSideEncryptionByDefault: { SSEAlgorithm: 'aws:kms:dsse', KMSMasterKeyID: name },
  });
});

const algorithms = 'Choose SSE-S3 (AES256), SSE-KMS (aws:kms) or DSSE-KMS (aws:kms:dsse)';
const keys = 'Enter a KMS key ARN, key ID, alias ARN or alias/name';

// A missing choice is treated like an empty one and fails on its algorithm. The slash at the end
// and the word "see" in front show that the whole text must be a key's name, not just a part of
// it.
test.each([
  [undefined, algorithms],
  [{ algorithm: 'aes256' }, algorithms],
  [{ algorithm: 'AES256', kmsKeyId: id }, 'A KMS key applies only to SSE-KMS or DSSE-KMS'],
  [{ algorithm: 'aws:kms', kmsKeyId: id.toUpperCase() }, keys],
  [{ algorithm: 'aws:kms', kmsKeyId: arn(`key/${id}/`) }, keys],
  [{ algorithm: 'aws:kms', kmsKeyId: `see ${arn('alias/photos')}` }, keys],
  [{ algorithm: 'aws:kms', kmsKeyId: 'photos' }, keys],
  [{ algorithm: 'aws:kms:dsse', bucketKeyEnabled: true }, 'S3 Bucket Keys are not supported with DSSE-KMS'],
])('the choice %j is refused', (choice, message) => {
  expect(() => readEncryptionChoice(choice as never)).toThrow(
    expect.objectContaining({ code: 'InvalidParameter', message }),
  );
});
