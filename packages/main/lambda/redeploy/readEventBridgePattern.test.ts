/*
 * Checks that triggers survive being built into an EventBridge pattern and read back, and that a
 * pattern the builder would not produce gives undefined. Both tests use buildEventBridgePattern,
 * so reader and builder have to change together.
 */
import { expect, test } from 'vitest';
import { buildEventBridgePattern } from '../trigger-modes/eventBridgePattern.ts';
import { triggerFromEventBridgePattern } from './readEventBridgePattern.ts';

const bucketName = 'photos';

// Some keys carry literal stars and backslashes, which must not be taken for the wildcard between
// prefix and suffix.
test.each([
  { events: ['s3:ObjectCreated:*'] },
  { events: ['s3:ObjectCreated:*', 's3:ObjectRestore:*'], prefix: 'a*b\\c/' },
  { events: ['s3:ObjectTagging:Put'], suffix: '.jpg' },
  { events: ['s3:ObjectRemoved:*', 's3:ObjectTagging:*'], prefix: 'a*b\\', suffix: '*.jpg' },
])('%j comes out of its rule again', (trigger) => {
  const pattern = JSON.stringify(buildEventBridgePattern({ bucketName, ...trigger }));
  expect(triggerFromEventBridgePattern(pattern, bucketName)).toEqual(trigger);
});

/**
 * Each case below changes one thing in this readable pattern, so just that change can cause the
 * undefined.
 */
const built = buildEventBridgePattern({ bucketName, events: ['s3:ObjectCreated:*', 's3:ObjectRemoved:*'] });
test.each<[string, object]>([
  ['with its types in another order', { ...built, 'detail-type': built['detail-type'].toReversed() }],
  ['with something else in it', { ...built, account: ['123456789012'] }],
  ['for two buckets', { ...built, detail: { bucket: { name: ['photos', 'films'] } } }],
  ['for an unknown event', { ...built, 'detail-type': ['Object Lost'] }],
  [
    'with a star that is none',
    { ...built, detail: { ...built.detail, object: { key: [{ wildcard: 'a\\*b' }] } } },
  ],
])('a rule %s cannot be read back', (_, pattern) => {
  expect(triggerFromEventBridgePattern(JSON.stringify(pattern), bucketName)).toBeUndefined();
});
