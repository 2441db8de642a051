import {
  MAX_TAG_KEY_LEN,
  MAX_TAG_VALUE_LEN,
  MAX_TAGS_PER_OBJECT,
  type Tag,
} from '@corvane/bridge/bucket-settings/tags.ts';
import { isRecord } from '../../../requests/isRecord.ts';

export function tooManyTags(count: number, most: number, owner: 'object' | 'bucket'): string {
  return `Too many tags (${count}). AWS allows a maximum of ${most} tags per ${owner}.`;
}

/** Why a value from the window cannot be the tags of an object, or nothing when it can. */
export function validateTagSet(tags: unknown): string | undefined {
  if (!Array.isArray(tags)) return 'tags must be an array';
  if (tags.length > MAX_TAGS_PER_OBJECT) return tooManyTags(tags.length, MAX_TAGS_PER_OBJECT, 'object');
  const keys = new Set<string>();
  for (const tag of tags as unknown[]) {
    const { key, value } = isRecord(tag) ? tag : {};
    if (typeof key !== 'string' || typeof value !== 'string') {
      return 'Each tag must have a string `key` and string `value`.';
    }
    if (!key.trim()) return 'Tag keys cannot be empty or whitespace-only.';
    if (key.length > MAX_TAG_KEY_LEN) {
      return `Tag key "${key.slice(0, 30)}…" exceeds ${MAX_TAG_KEY_LEN} characters.`;
    }
    if (value.length > MAX_TAG_VALUE_LEN) {
      return `Tag value for key "${key}" exceeds ${MAX_TAG_VALUE_LEN} characters.`;
    }
    if (keys.has(key)) return `Duplicate tag key "${key}" — AWS requires unique keys per object.`;
    keys.add(key);
  }
  return undefined;
}

/** Puts tags over those that there are. A key that is to be removed goes, even when it is also among the incoming. */
export function mergeTagSets(
  existing: readonly Tag[],
  incoming: readonly Tag[],
  removeKeys: readonly string[] = [],
): Tag[] {
  const removed = new Set(removeKeys);
  const kept = [...existing, ...incoming].filter(({ key }) => !removed.has(key));
  const merged = new Map(kept.map(({ key, value }) => [key, value]));
  return Array.from(merged, ([key, value]) => ({ key, value }));
}
