/** Reads a JSON text. One that names something twice is refused, as all but the last of it would be lost. */
export function parseWholeJson(text: string): unknown {
  const value: unknown = JSON.parse(text);
  const names = text.match(/"(?:[^"\\]|\\.)*"\s*:/g) ?? [];
  if (names.length !== countNames(value)) throw new SyntaxError('A name stands twice in the same object');
  return value;
}

function countNames(value: unknown): number {
  if (typeof value !== 'object' || value === null) return 0;
  const own = Array.isArray(value) ? 0 : Object.keys(value).length;
  return Object.values(value).reduce((count, each) => count + countNames(each), own);
}
