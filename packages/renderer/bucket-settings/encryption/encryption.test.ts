/*
 * Two tables check the functions behind the encryption form in both directions: from what a bucket
 * has to its description and first form, and from a form to the choice that is sent and the notes
 * on it. Nothing is rendered or requested here.
 */
import type { DefaultEncryption, EncryptionChoice } from '@corvane/bridge/bucket-settings/encryption.ts';
import { expect, test } from 'vitest';
import { describeDefaultEncryption, encryptionCostNotes } from './describeEncryption.ts';
import { beginEncryptionForm, chosenEncryption, type EncryptionForm } from './encryptionForm.ts';

// The last row has an algorithm without a label: its raw name is shown, while the form falls back
// to AES256. The AES256 and DSSE rows report a Bucket Key that is off, yet begin with `true`,
// because that setting is read for `aws:kms` alone.
test.each<[DefaultEncryption | null, string, EncryptionForm]>([
  [null, 'SSE-S3 (applied by AWS by default)', { algorithm: 'AES256', key: '', bucketKey: true }],
  [
    { algorithm: 'AES256', bucketKeyEnabled: false },
    'SSE-S3 (Amazon S3 managed keys)',
    { algorithm: 'AES256', key: '', bucketKey: true },
  ],
  [
    { algorithm: 'aws:kms', bucketKeyEnabled: false },
    'SSE-KMS (AWS KMS keys) · AWS managed key aws/s3 · Bucket Key off',
    { algorithm: 'aws:kms', key: '', bucketKey: false },
  ],
  [
    { algorithm: 'aws:kms:dsse', kmsKeyId: 'alias/a', bucketKeyEnabled: false },
    'DSSE-KMS (dual-layer, AWS KMS keys) · key alias/a',
    { algorithm: 'aws:kms:dsse', key: 'alias/a', bucketKey: true },
  ],
  [
    { algorithm: 'aws:fsx', bucketKeyEnabled: false },
    'aws:fsx',
    { algorithm: 'AES256', key: '', bucketKey: true },
  ],
])('shows %o, and begins a change with it', (encryption, text, form) => {
  expect(describeDefaultEncryption(encryption)).toBe(text);
  expect(beginEncryptionForm(encryption)).toEqual(form);
});

// A key of blanks is trimmed to nothing and left out, and AES256 drops the key that the form still
// holds.
test.each<[EncryptionForm, EncryptionChoice, RegExp]>([
  [{ algorithm: 'AES256', key: 'alias/a', bucketKey: true }, { algorithm: 'AES256' }, /no additional charge/],
  [
    { algorithm: 'aws:kms', key: '  ', bucketKey: false },
    { algorithm: 'aws:kms', bucketKeyEnabled: false },
    /with the AWS managed key aws\/s3: .*\nS3 Bucket Key off: every/,
  ],
  [
    { algorithm: 'aws:kms', key: ' alias/a ', bucketKey: true },
    { algorithm: 'aws:kms', kmsKeyId: 'alias/a', bucketKeyEnabled: true },
    /with key alias\/a: .*\nS3 Bucket Key on: S3 reuses/,
  ],
  [
    { algorithm: 'aws:kms:dsse', key: '', bucketKey: true },
    { algorithm: 'aws:kms:dsse' },
    /two layers of encryption/,
  ],
])('%o is sent as what S3 takes, and reviewed as such', (form, choice, notes) => {
  expect(chosenEncryption(form)).toEqual(choice);
  // Since `.` does not match a line break, `.*\n` in a pattern ties its two halves to neighbouring
  // notes.
  expect(encryptionCostNotes(choice).join('\n')).toMatch(notes);
});
