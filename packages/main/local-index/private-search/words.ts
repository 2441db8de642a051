/** How many different words count of one text. */
const mostWords = 20_000;

/** The different words of an object's content or of a query. A single letter or digit is none. */
export function tokenizePrivateSearch(text: string): string[] {
  const words = new Set<string>();
  const comparable = text.normalize('NFKC').toLocaleLowerCase('en-US');
  for (const [word] of comparable.matchAll(/[\p{L}\p{N}][\p{L}\p{N}_'-]{1,63}/gu)) {
    words.add(word);
    if (words.size === mostWords) break;
  }
  return [...words];
}
