let pending = '';

/** Leaves a text that the palette searches for when it opens next. */
export function setPendingPaletteQuery(query: string): void {
  pending = query;
}

/** Takes the text that was left; the empty text when none was. */
export function takePendingPaletteQuery(): string {
  const query = pending;
  pending = '';
  return query;
}
