import type { PaletteGroup } from './paletteGroups.ts';
import type { PaletteItem } from './paletteItem.ts';

/** A line of the list: a row with its place among the rows, or the heading of those that follow. */
type PaletteLine =
  | { group: PaletteGroup; item: PaletteItem; index: number }
  | { group: PaletteGroup; item?: undefined; index?: undefined };

/** Puts a heading over each group's rows. */
export function paletteLines(items: readonly PaletteItem[]): PaletteLine[] {
  return items.flatMap((item, index) => {
    const { group } = item;
    const row = { group, item, index };
    return items[index - 1]?.group === group ? [row] : [{ group }, row];
  });
}
