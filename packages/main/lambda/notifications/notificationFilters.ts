import type { NotificationConfigurationFilter } from '@aws-sdk/client-s3';
import type { KeyFilter } from '@corvane/bridge/lambda/notificationConflicts.ts';
import { decodeS3EventKey, encodeS3EventKey } from '@corvane/bridge/lambda/s3EventKeys.ts';

/** Which keys a notification is for, as people write them. */
export function notificationFilter({ Filter }: { Filter?: NotificationConfigurationFilter | undefined }) {
  const filter: KeyFilter = {};
  for (const { Name, Value = '' } of Filter?.Key?.FilterRules ?? []) {
    // S3 answers "Prefix" where "prefix" was written.
    const name = Name?.toLowerCase();
    if (name === 'prefix' || name === 'suffix') filter[name] = decodeS3EventKey(Value);
  }
  return filter;
}

/** The same in the words of S3; nothing for a notification of all keys. */
export function toNotificationFilter({
  prefix,
  suffix,
}: KeyFilter): NotificationConfigurationFilter | undefined {
  const FilterRules = [
    ...(prefix ? [{ Name: 'prefix' as const, Value: encodeS3EventKey(prefix) }] : []),
    ...(suffix ? [{ Name: 'suffix' as const, Value: encodeS3EventKey(suffix) }] : []),
  ];
  return FilterRules.length > 0 ? { Key: { FilterRules } } : undefined;
}

/** Whether one event can be of both kinds, of which each may end in a star. */
export function s3EventsOverlap(one: string, other: string): boolean {
  const covers = (general: string, special: string) =>
    general.endsWith(':*') && special.startsWith(general.slice(0, -1));
  return one === other || covers(one, other) || covers(other, one);
}

/** Whether one key can pass both filters. */
export function notificationFiltersOverlap(one: KeyFilter, other: KeyFilter): boolean {
  const [prefix, otherPrefix] = [one.prefix ?? '', other.prefix ?? ''];
  const [suffix, otherSuffix] = [one.suffix ?? '', other.suffix ?? ''];
  return (
    (prefix.startsWith(otherPrefix) || otherPrefix.startsWith(prefix)) &&
    (suffix.endsWith(otherSuffix) || otherSuffix.endsWith(suffix))
  );
}
