/** Rows in portions, of which the browser lays out only those in sight. */
export function inPortions<Row>(rows: readonly Row[]): { key: number; rows: Row[] }[] {
  const size = 50;
  return Array.from({ length: Math.ceil(rows.length / size) }, (_, key) => ({
    key,
    rows: rows.slice(key * size, (key + 1) * size),
  }));
}

/** The look of a portion. */
export const portionLook = 'block [contain-intrinsic-size:auto_62.5rem] [content-visibility:auto]';
