/** Whether a text can be read as JSON. */
export function isJson(text: string): boolean {
  try {
    JSON.parse(text);
    return true;
  } catch {
    return false;
  }
}

/** Texts, blanks, empty lists and objects, and the signs between what is written. */
const parts = /"(?:[^"\\]|\\.)*"|\s+|\[\s*\]|\{\s*\}|[[\]{},:]/g;

/**
 * A JSON text with each part on a line of its own. Only the blanks change: numbers keep their digits, and what stands twice
 * stays. What cannot be read stays as it is.
 */
export function prettyJson(text: string): string {
  if (!isJson(text)) return text;
  let depth = 0;
  const newLine = () => `\n${'  '.repeat(depth)}`;
  return text.replace(parts, (part) => {
    if (part.startsWith('"')) return part;
    if (part === ':') return ': ';
    if (part === ',') return part + newLine();
    if (part === '[' || part === '{') {
      depth++;
      return part + newLine();
    }
    if (part === ']' || part === '}') {
      depth--;
      return newLine() + part;
    }
    return part.replace(/\s+/g, '');
  });
}
