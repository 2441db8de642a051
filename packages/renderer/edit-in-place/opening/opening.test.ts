/*
 * Checks, without a browser, the two pure functions behind opening an object: the one that refuses
 * it and the one that words the review. Tables of partial objects are laid over harmless defaults,
 * so a row names just what matters to it. One test compares a whole review word for word, and the
 * rows after it look for single sentences at the limits and for values that are missing.
 */
import { expect, test } from 'vitest';
import { buildEditInPlaceReview, type EditedObject } from './buildEditInPlaceReview.ts';
import { editInPlaceBlockReason } from './editInPlaceBlockReason.ts';

const MiB = 1024 ** 2;
const GiB = 1024 ** 3;

// Rows with two obstacles fix the order of the checks: folder before file type, file type before
// archive, archive before size. Exactly 1 GiB is still allowed and one byte more is refused, while
// GLACIER_IR does not count as archived.
test.each<[Partial<Parameters<typeof editInPlaceBlockReason>[0]>, reason: RegExp | undefined]>([
  [{ key: 'NOTES.TXT', size: GiB }, undefined],
  [{ storageClass: 'GLACIER_IR' }, undefined],
  [{ key: 'setup.exe', isFolder: true }, /^Folders/],
  [{ key: 'setup.exe', storageClass: 'GLACIER' }, /^\.exe files/],
  [{ key: 'docs/.env' }, /^Files without an extension/],
  [{ storageClass: 'DEEP_ARCHIVE', size: 2 * GiB }, /^This object is archived/],
  [{ size: GiB + 1 }, /^Objects over 1 GB/],
])('%j: what stands in the way of editing is %s', (object, reason) => {
  // The spread comes last so that a row's values replace these defaults, which by themselves give
  // no reason to refuse.
  const found = editInPlaceBlockReason({
    key: 'notes.txt',
    isFolder: false,
    size: 1,
    storageClass: 'STANDARD',
    ...object,
  });
  if (reason) expect(found).toMatch(reason);
  else expect(found).toBeUndefined();
});

test('the review says what is downloaded, and what each save does and costs', () => {
  // 100 MiB in parts of 5 MiB makes 20 parts, hence 22 PUT-class requests and, with the 3 reads,
  // 25 in all. The 'Suspended' status must give the text for a bucket that is not versioned.
  const review = buildEditInPlaceReview({
    bucket: 'photos',
    key: 'a/notes.txt',
    size: 100 * MiB,
    storageClass: 'GLACIER_IR',
    versioning: 'Suspended',
  });
  expect(review).toEqual({
    operation: 's3-download',
    resource: 's3://photos/a/notes.txt',
    usage: { objectCount: 1, bytes: 100 * MiB, storageClass: 'GLACIER_IR' },
    permissions: ['s3:GetObject', 's3:GetObjectTagging', 's3:GetObjectAcl', 's3:PutObject'],
    details: [
      'Downloads 100 MB to a private folder on this computer and opens it in your default app.',
      'Every time you save the file locally it is uploaded and overwrites s3://photos/a/notes.txt.',
      'Each save makes about 25 requests at this size: 3 reads (the conflict check, tags and access rights) and a multipart upload of 20 parts of 5.0 MB (22 PUT-class requests: create, 20 parts, complete), plus the upload data.',
      'This bucket is not versioned: each save replaces the object and the previous content cannot be recovered.',
      'Glacier Instant Retrieval: every save stores the file billed for at least 90 days; replacing it sooner (your next save) still charges the rest of the 90 days for the replaced copy.',
      "Before each save the object's ETag is checked; if someone else changed it, nothing is overwritten and you choose what to do.",
    ],
  });
});

// 5 MiB is the last size sent by a single PUT, with 3 reads + 1 PUT = 4 requests. One byte more
// makes 2 parts, so 2 + 5 = 7.
test.each<[Partial<EditedObject>, note: string]>([
  [{}, '1 PUT for files up to 5 MB, or a multipart upload above that'],
  [{}, 'Versioning status is unknown'],
  [{ size: 5 * MiB }, 'Each save makes about 4 requests at this size'],
  [{ size: 5 * MiB + 1 }, 'Each save makes about 7 requests at this size'],
  [{ versioning: 'Enabled' }, 'Versioning is on'],
  [
    { versioning: 'Enabled', storageClass: 'STANDARD_IA' },
    'Standard-IA: every save creates a version billed',
  ],
])('the review of %j says: %s', (object, note) => {
  const { details } = buildEditInPlaceReview({ bucket: 'photos', key: 'notes.txt', ...object });
  // Exactly one match is asked for, so a note that is missing fails the test as much as one that
  // appears twice.
  expect(details?.filter((detail) => detail.includes(note))).toHaveLength(1);
});
