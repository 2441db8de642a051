/**
 * The letter from a to z that a key means in a shortcut, or an empty text. It is the one that the key writes; where it
 * writes another alphabet, such as Greek, the one that the same key has on an English keyboard.
 */
export function pressedLetter({ key, code }: { key: string; code: string }): string {
  if (/^[a-z]$/i.test(key)) return key.toLowerCase();
  const isOtherAlphabet = /^\P{ASCII}+$/u.test(key);
  return (isOtherAlphabet && /^Key([A-Z])$/.exec(code)?.[1]?.toLowerCase()) || '';
}
