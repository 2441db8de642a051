import { expect, test } from 'vitest';
import { inferS3Action } from './inferS3Action.ts';

// The first fitting row wins: “edit metadata tags” gives s3:GetObject, as “metadata” is tried
// before “tag”. “list objects” fits none and falls back to s3:ListBucket.
test.each([
  ['Upload files', 's3:PutObject'],
  ['delete objects', 's3:DeleteObject'],
  ['Preview', 's3:GetObject'],
  ['edit metadata tags', 's3:GetObject'],
  ['tags of an object', 's3:GetObjectTagging'],
  ['tag the bucket', 's3:GetBucketTagging'],
  ['show the bucket’s policy', 's3:GetBucketPolicy'],
  ['list objects', 's3:ListBucket'],
  ['', 's3:ListBucket'],
])('“%s” needs %s', (operation, action) => expect(inferS3Action(operation)).toBe(action));
