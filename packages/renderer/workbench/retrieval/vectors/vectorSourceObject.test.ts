/*
 * Checks, as one table, which bucket and key are read from a vector's metadata. Each row pairs a
 * metadata value with the expected bucket and key, joined by one space, or with undefined where no
 * source can be told.
 */
import { expect, test } from 'vitest';
import { vectorSourceObject } from './vectorSourceObject.ts';

test.each<[unknown, string | undefined]>([
  [{ s3Uri: 's3://docs/guides/a%20b%2B.md' }, 'docs guides/a b+.md'],
  // Never encoded.
  [{ source_uri: 's3://docs/100%.md' }, 'docs 100%.md'],
  // The first field counts, even when it is empty.
  [{ s3Uri: '', source_uri: 's3://docs/a.md' }, undefined],
  [{ s3Uri: 's3://docs/', source_bucket: ' docs ', source_key: '/a.md' }, 'docs a.md'],
  [{ bucket: 'docs', object_key: 7 }, 'docs 7'],
  [{ bucket: 'docs', sourceKey: null }, undefined],
  [{ 'x-amz-bedrock-kb-source-uri': 's3://docs/a%20b+c.md' }, 'docs a%20b+c.md'],
  [{ 'x-amz-bedrock-kb-source-uri': 's3://docs/a.md', s3Uri: 's3://docs/b.md' }, 'docs b.md'],
  [['s3://docs/a.md'], undefined],
  [undefined, undefined],
])('the source named by %j is %s', (metadata, expected) => {
  const source = vectorSourceObject(metadata);
  // Without a source, && hands on undefined itself, which toBe can compare.
  expect(source && `${source.bucket} ${source.key}`).toBe(expected);
});
