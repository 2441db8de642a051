import type { Tag } from '@corvane/bridge/bucket-settings/tags.ts';
import { nonEmptyTagRows, placeFault, validateObjectTags } from '../validateObjectTags.ts';

/** "set" replaces all tags of an object, "merge" those of the same key, and "clear" takes them all. */
export type TagMode = 'set' | 'merge' | 'clear';

/** What is to become of the tags of each object. */
export interface TagChange {
  mode: TagMode;
  /** None where all are cleared. */
  tags: Tag[];
  /** What a merge takes away. */
  removeKeys: string[];
}

/** What is filled in. It stays while the user looks at another mode, which may not use all of it. */
export interface TagForm {
  mode: TagMode;
  rows: readonly Tag[];
  /** What stands in the field for keys to remove, and is not in their list yet. */
  typedKey: string;
  removeKeys: string[];
}

const emptyRow = { key: '', value: '' };
export const emptyTagForm: TagForm = { mode: 'merge', rows: [emptyRow], typedKey: '', removeKeys: [] };

/** The rows as the user has changed them. There is always one to type into. */
export const atLeastOneRow = (rows: readonly Tag[]): readonly Tag[] => (rows.length > 0 ? rows : [emptyRow]);

/** Blanks around a key are a slip; a value is what was typed. */
const trimKeys = (rows: readonly Tag[]): Tag[] => rows.map(({ key, value }) => ({ key: key.trim(), value }));

export function changeOf({ mode, rows, removeKeys }: TagForm): TagChange {
  return {
    mode,
    tags: mode === 'clear' ? [] : nonEmptyTagRows(trimKeys(rows)),
    removeKeys: mode === 'merge' ? removeKeys : [],
  };
}

/** What stands in the way of a change, each at its field. */
export interface TagFormFaults {
  rows?: readonly (string | undefined)[] | undefined;
  typedKey?: string | undefined;
}

/** Looks through what a "set" or a "merge" would send. */
export function faultsOf({ mode, rows, typedKey, removeKeys }: TagForm): TagFormFaults {
  const key = typedKey.trim();
  const isLeftOut = mode === 'merge' && key !== '' && !removeKeys.includes(key);
  return {
    rows: placeFault(trimKeys(rows), validateObjectTags),
    typedKey: isLeftOut ? 'This key is not in the list yet. Add it, or empty the field.' : undefined,
  };
}
