/**
 * The row that a key leads to from this one in a list of `count` rows; undefined when the key does not move. The Page
 * keys move by `pageRows`, where that is given.
 */
export function rowAfterKey(key: string, row: number, count: number, pageRows?: number): number | undefined {
  if (count === 0) return undefined;
  switch (key) {
    case 'ArrowDown':
      return Math.min(row + 1, count - 1);
    case 'ArrowUp':
      return Math.max(row - 1, 0);
    case 'PageDown':
      return pageRows && Math.min(row + pageRows, count - 1);
    case 'PageUp':
      return pageRows && Math.max(row - pageRows, 0);
    case 'Home':
      return 0;
    case 'End':
      return count - 1;
    default:
      return undefined;
  }
}

/**
 * The row that typing leads to, as in the system's own lists: the next name that begins with the typed text. One
 * letter again and again goes from name to name. Undefined when no name begins so.
 */
export function rowAfterTyping(names: readonly string[], typed: string, row: number): number | undefined {
  const text = typed.toLowerCase();
  const isOneLetter = text.replaceAll(text.charAt(0), '') === '';
  const wanted = isOneLetter ? text.charAt(0) : text;
  const from = isOneLetter ? row + 1 : row;
  for (let step = 0; step < names.length; step++) {
    const next = (from + step) % names.length;
    if (names[next]!.toLowerCase().startsWith(wanted)) return next;
  }
  return undefined;
}
