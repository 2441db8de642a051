/** Writes a list as a sentence has it: "a", "a and b", "a, b, and c". */
export function joinList(parts: readonly string[]): string {
  if (parts.length < 3) return parts.join(' and ');
  return `${parts.slice(0, -1).join(', ')}, and ${parts.at(-1)}`;
}
