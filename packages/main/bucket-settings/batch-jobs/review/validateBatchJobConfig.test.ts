/*
 * Runs the review of a batch job on one sound job and on variations of it. The table lays changed
 * fields over that job and compares the complete list of faults in order, so a fault too many
 * fails a case just like a missing one. Two tests stand apart: one looks at the whole answer with
 * its defaults, the other at input that is no job at all.
 */
import { expect, test } from 'vitest';
import { validateBatchJobConfig } from './validateBatchJobConfig.ts';

const operation = { type: 'S3PutObjectTagging', tagSet: [{ key: 'batch', value: 'true' }] };
const manifest = {
  spec: { format: 'S3BatchOperations_CSV_20180820' },
  location: { objectArn: 'arn:aws:s3:::films/all.csv', eTag: '"1"' },
};
/**
 * Leaves out description, priority and confirmation, so that the first test sees them filled in.
 * The report does not say whether it is enabled, and therefore needs its bucket.
 */
const job = {
  roleArn: 'arn:aws:iam::123456789012:role/team/batch',
  manifest,
  operation,
  report: { bucket: 'arn:aws:s3:::films' },
};

/**
 * These sentences are compared whole, so a new wording in the review has to be repeated here.
 */
const roleFault = 'A valid IAM Batch Operations role ARN is required';
const eTagFault = 'Manifest ETag is required to lock the exact object list';
const priorityFault = 'Priority must be a whole number from 0 to 2,147,483,647';
const reportFault = 'Enabled completion reports require an S3 bucket ARN';
const tagFault = 'Each tag needs a key (≤128 chars) and value (≤256 chars)';
const countFault = 'Tagging requires 1 to 10 tags';
/**
 * Keeps the type and replaces the tags. Called with nothing, it gives an empty set, which is below
 * the lowest count.
 */
const tagged = (...tagSet: object[]) => ({ operation: { ...operation, tagSet } });
/**
 * Puts a new operation in place of the sound one, so none of its tags are left over.
 */
const of = (type: string, fields: object = {}) => ({ operation: { type, ...fields } });
const tag = { key: 'a', value: '' };

test('a job that can be made is answered with all that was left out', () => {
  // A description of blanks alone must come out as undefined, while the token, which the review
  // does not look at, must come through as it was.
  const given = { ...job, description: '  ', clientRequestToken: '1' };
  expect(validateBatchJobConfig(given)).toEqual({
    ok: true,
    config: {
      ...job,
      manifest: { ...manifest, spec: { ...manifest.spec, fields: ['Bucket', 'Key'] } },
      description: undefined,
      priority: 10,
      confirmationRequired: true,
      reviewed: true,
      clientRequestToken: '1',
    },
    errors: [],
    warnings: [expect.stringMatching(/^S3 Batch Operations charges/)],
  });
  // The review trims its own copy, so the blanks are still in the object that was passed in.
  expect(given.description).toBe('  ');
  const hasty = validateBatchJobConfig({ ...job, confirmationRequired: false });
  // One warning is about the skipped confirmation, the other about the charges, which is given
  // every time.
  expect(hasty.warnings).toHaveLength(2);
});

// Each row has a title, the changed fields and the faults they cause. In the row of the tag
// without a key, the second tag has a value of 257 characters, one too many, so the same sentence
// is expected twice.
test.each<[string, object | null, string[]]>([
  [
    'several faults, in their order',
    {
      roleArn: '',
      manifest: { ...manifest, location: { objectArn: 'arn:aws:s3:::films/a' } },
      priority: -1,
      report: {},
    },
    [roleFault, eTagFault, priorityFault, reportFault],
  ],
  ['no report', { report: { enabled: false } }, []],
  [
    'a description that is too long',
    { description: 'x'.repeat(257) },
    ['Description must be at most 256 characters'],
  ],
  ['a role of an account that is none', { roleArn: 'arn:aws:iam::1:role/a' }, [roleFault]],
  ['a highest priority', { priority: 2_147_483_647 }, []],
  ['no tags', tagged(), [countFault]],
  [
    '11 tags',
    tagged(...Array.from({ length: 11 }, (_, key) => ({ key: `${key}`, value: '' }))),
    [countFault],
  ],
  [
    'a tag without a key',
    tagged({ key: '', value: 'a' }, { key: 'b', value: 'x'.repeat(257) }),
    [tagFault, tagFault],
  ],
  ['the same tag three times', tagged(tag, tag, tag), ['Duplicate tag key: a', 'Duplicate tag key: a']],
  [
    'a copy to an object',
    of('S3PutObjectCopy', { targetResource: 'arn:aws:s3:::b/c' }),
    ['Copy target must be an S3 bucket ARN'],
  ],
  ['a copy elsewhere', of('S3PutObjectCopy', { targetResource: 'arn:aws-cn:s3:::b' }), []],
  [
    'a function of no account',
    of('LambdaInvoke', { functionArn: 'f' }),
    ['A valid Lambda function ARN is required'],
  ],
  [
    'a restore for no day',
    of('S3InitiateRestoreObject', { expirationInDays: 0 }),
    ['Restore expiration must be at least one day'],
  ],
  [
    'an expedited restore',
    of('S3InitiateRestoreObject', { glacierJobTier: 'EXPEDITED' }),
    ['Batch restores support only Bulk or Standard tier'],
  ],
  ['a deletion', of('S3DeleteObject'), ['Choose a supported batch operation']],
  [
    'a report of S3 Inventory that is its data',
    { manifest: { ...manifest, spec: { format: 'S3InventoryReport_CSV_20161130' } } },
    ["S3 Inventory manifests must point to the report's manifest.json"],
  ],
])('%s', (_, changed, errors) => {
  // The spread replaces whole fields and merges nothing within them: a changed report of {} has no
  // bucket any more.
  expect(validateBatchJobConfig({ ...job, ...changed }).errors).toEqual(errors);
});

test('anything else than a job is refused like an empty one', () => {
  // The five faults are those of the role, the manifest's ARN, its ETag, the operation and the
  // report's bucket. Description and priority add none, since both may be left out.
  for (const input of [undefined, null, 'job', [job], { manifest: 1, operation: [], report: null }])
    expect(validateBatchJobConfig(input)).toMatchObject({ ok: false, errors: { length: 5 } });
});
