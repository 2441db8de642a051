import {
  MAX_TAG_KEY_LEN,
  MAX_TAG_VALUE_LEN,
  MAX_TAGS_PER_OBJECT,
  type Tag,
} from '@corvane/bridge/bucket-settings/tags.ts';

/** What S3 takes in keys and values: letters, numbers and blanks of all scripts, and a few signs. */
const TAG_CHARSET = /^[\p{L}\p{Z}\p{N}_.:/=+\-@]*$/u;

/** The rows in which anything is typed. */
export function nonEmptyTagRows(rows: readonly Tag[]): Tag[] {
  return rows.filter(({ key, value }) => key.trim() || value.trim());
}

/** What S3 has against the tags of an object, or nothing when they will do. */
export function validateObjectTags(tags: readonly Tag[]): string | undefined {
  if (tags.length > MAX_TAGS_PER_OBJECT) {
    return `S3 allows at most ${MAX_TAGS_PER_OBJECT} tags per object (${tags.length} entered).`;
  }
  const keys = new Set<string>();
  for (const { key, value } of tags) {
    if (!key.trim()) return 'Every tag needs a key.';
    if (countCharacters(key) > MAX_TAG_KEY_LEN) {
      return `Tag key "${key.slice(0, 24)}…" is longer than ${MAX_TAG_KEY_LEN} characters.`;
    }
    if (countCharacters(value) > MAX_TAG_VALUE_LEN) {
      return `The value for "${key}" is longer than ${MAX_TAG_VALUE_LEN} characters.`;
    }
    if (/^aws:/i.test(key)) return `Tag key "${key}" uses the reserved aws: prefix.`;
    if (!TAG_CHARSET.test(key + value)) {
      return `Tag "${key}" contains characters S3 does not allow (use letters, numbers, spaces and + - = . _ : / @).`;
    }
    if (keys.has(key)) return `Tag key "${key}" is used more than once.`;
    keys.add(key);
  }
  return undefined;
}

/** Puts what there is against the rows at the first one that is not right; nothing when all are. */
export function placeFault(
  rows: readonly Tag[],
  validate: (tags: readonly Tag[]) => string | undefined,
): (string | undefined)[] | undefined {
  const faultOf = (rows: readonly Tag[]) => validate(nonEmptyTagRows(rows));
  const fault = faultOf(rows);
  if (!fault) return undefined;
  const place = rows.findIndex((_, index) => faultOf(rows.slice(0, index + 1)));
  return rows.map((_, index) => (index === place ? fault : undefined));
}

/** An emoji is one character to S3, and two to `length`. */
const countCharacters = (text: string) => [...text].length;
