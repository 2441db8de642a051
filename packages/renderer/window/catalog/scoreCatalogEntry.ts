/** What a search looks at. */
export interface Searchable {
  title: string;
  path?: readonly string[] | undefined;
  keywords?: string | undefined;
}

/** How well the entry matches what the user typed; 0 when it does not. */
export function scoreCatalogEntry(entry: Searchable, query: string): number {
  const words = query.trim().toLowerCase();
  if (words === '') return 1;
  const title = entry.title.toLowerCase();
  const path = entry.path?.join(' ').toLowerCase() ?? '';
  const keywords = entry.keywords?.toLowerCase() ?? '';

  const tokens = words.split(/\s+/);
  let score = 0;
  for (const token of tokens) {
    const points =
      (title.startsWith(token) ? 40 : pointsIn(title, token, 30, 20)) ||
      pointsIn(path, token, 12, 8) ||
      pointsIn(keywords, token, 6, 3);
    if (points === 0) return tokens.length === 1 && hasInOrder(title, token) ? 1 : 0;
    score += points;
  }
  if (title === words) return score + 50;
  return title.startsWith(words) ? score + 25 : score;
}

/** One number when the token begins a word of the text, the other when it only stands in it. */
function pointsIn(text: string, token: string, atWordStart: number, within: number): number {
  let index = text.indexOf(token);
  if (index < 0) return 0;
  for (; index >= 0; index = text.indexOf(token, index + 1)) {
    if (index === 0 || !/[a-z0-9]/.test(text[index - 1]!)) return atWordStart;
  }
  return within;
}

/** Whether the letters of a longer token stand in the text one after another, with others between them. */
function hasInOrder(text: string, token: string): boolean {
  if (token.length < 3) return false;
  let from = 0;
  for (const letter of token) {
    const index = text.indexOf(letter, from);
    if (index < 0) return false;
    from = index + letter.length;
  }
  return true;
}
