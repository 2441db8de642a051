/*
 * Runs `requireTransfer` on one valid base request with a few fields changed per case. The changes
 * are spread over the base, so a changed field replaces the old one whole, with nothing left of
 * its former parts. The first tests look at what comes back: tidied keys, filled-in options, and
 * reviews that were dropped. The tables after them name the message a bad request fails with, and
 * end with close neighbours of the refused ones that must pass.
 */
import type { CrossProfileTransferRequest } from '@corvane/bridge/cross-profile/transferJob.ts';
import { expect, test } from 'vitest';
import { requireTransfer } from './transferRules.ts';

const request: CrossProfileTransferRequest = {
  operation: 'copy',
  strategy: 'auto',
  source: { accountId: 'ada', bucket: 'photos', prefix: 'a/' },
  destination: { accountId: 'bob', bucket: 'archive' },
};
/**
 * Both sides lie in one account and bucket, because overlap is only looked for when the account
 * ids are equal. The base request has two accounts and would never get that far.
 */
const within = (source: string, destination: string) => ({
  source: { accountId: 'ada', bucket: 'photos', prefix: source },
  destination: { accountId: 'ada', bucket: 'photos', prefix: destination },
});
/**
 * One key and an exact destination in the account and bucket of the base source. The cast lets a
 * case pass what the type forbids.
 */
const exactly = (objectKey: unknown) => ({
  keys: ['a/x'],
  destination: { accountId: 'ada', bucket: 'photos', objectKey: objectKey as string },
});

test('Keys and prefixes stay as they are, and what was left out is as usual', () => {
  const etags = { '/x': '"1"', y: null };
  const transfer = requireTransfer({
    ...request,
    source: { accountId: 'ada', bucket: ' photos ', prefix: '/a' },
    keys: ['/a/x', 'a//y', '/a/x', ' '],
    options: {
      concurrency: 40.5,
      destinationStorageClass: '',
      migrateConfiguration: { cors: false },
      reviewedDestination: { bucket: 'archive ', etags },
    },
  });
  // The second '/a/x' goes and the first keeps its position. Blanks are cut from bucket names but
  // not from keys, so the key of a single blank survives. A concurrency of 40.5 comes down to 16.
  expect(transfer).toMatchObject({
    source: { bucket: 'photos', prefix: '/a' },
    keys: ['/a/x', 'a//y', ' '],
    options: {
      conflictPolicy: 'skip',
      versionMode: 'current',
      concurrency: 16,
      migrateConfiguration: { cors: false, tags: true, objectLock: true },
      reviewedDestination: { bucket: 'archive', etags },
    },
  });
  // `toMatchObject` ignores additional properties, so the absence of the empty storage class needs
  // a check of its own.
  expect(transfer.options).not.toHaveProperty('destinationStorageClass');
  // An empty selection is accepted here because the base source has the prefix 'a/'. It comes back
  // as undefined, and a concurrency of 0.5 is raised to 1.
  expect(requireTransfer({ ...request, keys: [], options: { concurrency: 0.5 } })).toMatchObject({
    keys: undefined,
    options: { concurrency: 1 },
  });
});

test.each<[unknown]>([
  [{ bucket: 'archive', etags: { x: 5 } }],
  [{ bucket: 'archive', etags: ['"1"'] }],
  [{ bucket: 'archive', etags: Object.fromEntries(Array.from({ length: 10_001 }, (_, at) => [at, null])) }],
])('A review that cannot be one is left out (%#)', (review) => {
  const options = { reviewedDestination: review as never };
  expect(requireTransfer({ ...request, options }).options.reviewedDestination).toBeUndefined();
});

// Each row has to reach the check it names, so the order of checks matters: 'a/b' with an empty
// account id fails on the bucket, which is looked at first. 513 times 'é' is 1,026 bytes in UTF-8,
// though only 513 characters. 'a/x' and 'x' collide because the first loses the source prefix 'a/'
// and the second has none to lose.
test.each<[string, object]>([
  ['A valid S3 bucket name', { source: undefined }],
  ['A valid S3 bucket name', { destination: { accountId: '', bucket: 'a/b' } }],
  ['Select both a source and destination profile.', { destination: { accountId: '', bucket: 'b' } }],
  ['S3 prefixes cannot exceed 1,024', { destination: { ...request.destination, prefix: 'x'.repeat(1025) } }],
  ['Select between 1 and 10,000', { keys: Array.from({ length: 10_001 }, String) }],
  ['Select between 1 and 10,000', { keys: ['é'.repeat(513)] }],
  ['Select between 1 and 10,000', { keys: 'all' }],
  ['Select at least one object', { source: { accountId: 'ada', bucket: 'photos' }, keys: [] }],
  ['Destination object key must contain', exactly('a\nb')],
  ['Destination object key must contain', exactly('')],
  ['An exact destination key requires', { ...exactly('b'), keys: ['a/x', 'a/y'] }],
  ['An exact destination key requires', { ...exactly('b'), options: { versionMode: 'all' } }],
  ['Source and destination object keys are identical.', exactly('a/x')],
  ['Source and destination are identical.', { ...within('a/', 'a/'), keys: ['a/x'] }],
  ['The destination prefix cannot be inside', within('a/', 'a/b/')],
  ['The destination prefix cannot be inside', { ...within('', 'b/'), operation: 'migrate-bucket' }],
  ['The transfer would write to a/b/x', { ...within('a/b/', 'a/'), keys: ['a/b/b/x', 'a/b/x'] }],
  ['Two of the selected objects would get the key x.', { keys: ['a/x', 'x'] }],
  ['Managed jobs copy data only.', { operation: 'move', strategy: 'managed' }],
  [
    'Managed jobs copy data only.',
    { operation: 'migrate-bucket', strategy: 'managed', options: { deleteSourceBucketWhenEmpty: true } },
  ],
  ['S3 Batch Operations does not', { strategy: 'managed', options: { versionMode: 'all' } }],
  ['The transfer is of a kind that is not known.', { operation: 'delete' }],
  ['The transfer has options that are not known.', { options: { conflictPolicy: 'replace' } }],
])('Refused: %s (%#)', (message, changes) => {
  // Given a string, `toThrow` looks for it anywhere in the message, so the beginnings in the table
  // are enough.
  expect(() => requireTransfer({ ...request, ...changes })).toThrow(message);
});

// Moving up from 'a/b/' to 'a/' is fine as long as no selected key lands on another. The last row
// has the same bucket and prefix under another account id, which these rules let through.
test.each([
  [within('a/b/', 'a/')],
  [exactly('a/y')],
  [{ destination: { ...request.source, accountId: 'bob' } }],
])('Allowed (%#)', (changes) => {
  expect(() => requireTransfer({ ...request, ...changes })).not.toThrow();
});
