const mostAsterisks = 24;

/** Asterisks for a number of characters that nobody may see, but not endlessly many. */
export function hide(characters: number): string {
  return '*'.repeat(Math.min(characters, mostAsterisks));
}

/** Leaves enough of a secret to tell which one it is, and nothing of a short one. */
export function maskSecret(value: string): string {
  if (value.length <= 8) return hide(value.length);
  return `${value.slice(0, 4)}${hide(value.length - 8)}${value.slice(-4)}`;
}
