/** One or two capitals for a profile's picture, or nothing when its name has no letters to take. */
export function profileInitials(name: string): string {
  const [account = ''] = name.split('@');
  const words = account.split(/[\s._-]+/).filter(Boolean);
  const letters =
    words.length > 1 ? [words[0], words.at(-1)].map((word) => [...word!][0]) : [...(words[0] ?? '')];
  return letters.slice(0, 2).join('').toUpperCase();
}
