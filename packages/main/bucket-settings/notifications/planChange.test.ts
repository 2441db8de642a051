/*
 * Tries the comparison and merging of notification lists on plain objects, without a server.
 * `found` stands for the bucket, and `seen` is the same after a trip to the window and back.
 */
import type { NotificationConfiguration, QueueConfiguration } from '@aws-sdk/client-s3';
import { expect, test } from 'vitest';
import { filterFormOf } from './keyFilters.ts';
import { fromS3, toS3 } from './notificationForms.ts';
import { isInPlace, planChange } from './planChange.ts';

/**
 * `more` comes last, so it can also replace the events.
 */
const queue = (name: string, more?: object): QueueConfiguration => ({
  QueueArn: `arn:aws:sqs:us-east-1:123456789012:${name}`,
  Events: ['s3:ObjectCreated:Put', 's3:ObjectCreated:Post'],
  ...more,
});
/**
 * `Hours` has no place in the window's shape, so `seen` lacks it. It can only reappear if
 * `planChange` returns the found entry itself.
 */
const found: NotificationConfiguration = {
  QueueConfigurations: [
    queue('a', {
      Id: 'a',
      Filter: { Key: { FilterRules: [{ Name: 'Prefix', Value: 'films/' }] } },
      Hours: 'only some S3 knows',
    }),
    queue('b', { Id: 'b' }),
  ],
};
const form = filterFormOf({ config: {} });
const seen = toS3(fromS3(found, form), form);

test('entries that are sent back as they were read stay exactly as S3 has them', () => {
  const [a, b] = seen.QueueConfigurations!;
  const wanted = {
    QueueConfigurations: [queue('c'), { ...b!, Events: ['s3:ObjectRemoved:*' as const] }, a!],
  };
  // The order is that of `wanted`. `c` is new and gets an id, `b` has other events and is taken as
  // sent, and `a` is unchanged and comes back with `Hours`.
  expect(planChange(found, { seen, wanted }).QueueConfigurations).toEqual([
    queue('c', { Id: expect.any(String) }),
    queue('b', { Id: 'b', Events: ['s3:ObjectRemoved:*'] }),
    found.QueueConfigurations![0],
  ]);
});

test.each<[string, QueueConfiguration[]]>([
  ['in another order', seen.QueueConfigurations!.toReversed()],
  ['before they have got ids', seen.QueueConfigurations!.map((entry) => ({ ...entry, Id: undefined }))],
  [
    'with their events in another order',
    seen.QueueConfigurations!.map((entry) => ({ ...entry, Events: entry.Events!.toReversed() })),
  ],
])('entries that the bucket has already are found %s', (_, QueueConfigurations) => {
  expect(isInPlace(found, { QueueConfigurations })).toBe(true);
  // One entry fewer is a different list: one against two.
  expect(isInPlace(found, { QueueConfigurations: QueueConfigurations.slice(1) })).toBe(false);
});
