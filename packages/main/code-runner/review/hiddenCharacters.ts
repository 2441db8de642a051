/**
 * What a source can hold without anybody seeing it: characters without a width, those that turn the direction of what
 * follows, and line ends that only some languages know. The mark that colours the emoji before it is harmless.
 */
const HIDDEN_CHAR_RE =
  /[[\p{Default_Ignorable_Code_Point}\p{Cc}\u2028\u2029]--[\t\n\r\ufe0f]]|(?<!\p{Extended_Pictographic})\ufe0f|\r(?!\n)/gv;

export function countHiddenCharacters(source: string): number {
  return source.match(HIDDEN_CHAR_RE)?.length ?? 0;
}

/** The source with the number of each hidden character in its place, written by `tag`. */
export function showHiddenCharacters(source: string, tag: (codePoint: string) => string): string {
  return source.replace(HIDDEN_CHAR_RE, (character) =>
    tag(`U+${character.codePointAt(0)!.toString(16).toUpperCase().padStart(4, '0')}`),
  );
}

/** What the user is told before such a source. */
export function hiddenCharacterWarning(count: number): string {
  return `Warning: the source contains ${count} hidden or text-direction control ${count === 1 ? 'character' : 'characters'} (highlighted below). They can make code look different from what runs. Do not execute unless you expected them.`;
}
