/*
 * Turns the built rows and the typed text into the list to show. The text is split into an
 * optional sign and the words; the rows are filtered by kind, scored, gathered by group and put in
 * order. Without words the rows keep the order they came in.
 */
import { scoreCatalogEntry } from '../../window/index.ts';
import { paletteDefaultGroups, paletteGroupOrder } from './paletteGroups.ts';
import type { PaletteItem } from './paletteItem.ts';

const kindOfSign: Record<string, PaletteItem['kind']> = { '>': 'command', '#': 'entity', '?': 'docs' };

/** What the palette lists for a query: the best group first, and in each group the best row. */
export function rankPaletteItems(items: readonly PaletteItem[], query: string): PaletteItem[] {
  const typed = query.trim();
  // For "# upload" the kind is 'entity' and the words are "upload". Empty text has no first
  // character, so no sign is found.
  const kind = kindOfSign[typed.charAt(0)];
  const words = kind ? typed.slice(1).trim() : typed;
  if (words === '' && !kind)
    return items.filter(
      ({ group, isHidden }) => paletteDefaultGroups.has(group) && !(group === 'Workspaces' && isHidden),
    );

  // Recent commands are found in their own groups.
  const searched = items.filter((item) => item.group !== 'Recent' && (!kind || item.kind === kind));
  // A sign alone lists all rows of its kind unscored, hidden workspaces included.
  if (words === '') return searched;

  const matches = searched
    .map((item) => ({ item, score: scoreCatalogEntry(item.search, words) }))
    .filter(({ score }) => score > 0);
  // A group exists only if a row matched, so `found[0]` below is there.
  const ranked = [...Map.groupBy(matches, ({ item }) => item.group)].map(([name, found]) => {
    found.sort((a, b) => b.score - a.score);
    return { found, isDocs: name === 'Documentation', order: paletteGroupOrder.indexOf(name) };
  });
  // Documentation comes last whatever its score. Other groups compare their best row, and equal
  // scores fall back to the order of the headings.
  ranked.sort(
    (a, b) =>
      Number(a.isDocs) - Number(b.isDocs) || b.found[0]!.score - a.found[0]!.score || a.order - b.order,
  );
  return ranked.flatMap(({ found }) => found.map(({ item }) => item));
}
