interface Pair<Item> {
  name: string;
  left: Item | undefined;
  right: Item | undefined;
}

/** Pairs what two places have under the same names, in the order in which people sort them. */
export function pairByName<Item>(
  lefts: ReadonlyMap<string, Item>,
  rights: ReadonlyMap<string, Item>,
): Pair<Item>[] {
  return [...new Set([...lefts.keys(), ...rights.keys()])]
    .sort(new Intl.Collator().compare)
    .map((name) => ({ name, left: lefts.get(name), right: rights.get(name) }));
}
