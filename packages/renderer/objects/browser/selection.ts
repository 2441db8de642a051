type Keys = ReadonlySet<string>;

interface RangeChange {
  /** The shown keys in their order. */
  orderedKeys: readonly string[];
  selected: Keys;
  /** Where a range begins. */
  anchorKey: string | undefined;
  targetKey: string;
  range: boolean;
}

/**
 * Checks the target, or unchecks it when it was checked; with `range`, everything from the anchor to it as well, when
 * both are shown.
 */
export function toggleSelectionRange({
  orderedKeys,
  selected,
  anchorKey,
  targetKey,
  range,
}: RangeChange): Keys {
  const isAdding = !selected.has(targetKey);
  const anchor = range && anchorKey !== undefined ? orderedKeys.indexOf(anchorKey) : -1;
  const target = anchor < 0 ? -1 : orderedKeys.indexOf(targetKey);
  const changed =
    target < 0 ? [targetKey] : orderedKeys.slice(Math.min(anchor, target), Math.max(anchor, target) + 1);
  const next = new Set(selected);
  for (const key of changed) {
    if (isAdding) next.add(key);
    else next.delete(key);
  }
  return next;
}

/** The selection without what is not loaded any more; the same set when that is nothing. */
export function pruneSelection(selected: Keys, loaded: Keys): Keys {
  const kept = [...selected].filter((key) => loaded.has(key));
  return kept.length === selected.size ? selected : new Set(kept);
}
