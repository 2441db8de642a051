/** Texts with the colon that makes them names, numbers, and the ends of objects. */
const parts = /("(?:[^"\\]|\\.)*")(\s*:)?|-?\d[\d.eE+-]*|[{}]/g;

/**
 * Reads a JSON text of which nothing gets lost. One that names something twice in the same object is refused, as only the last
 * of it would count, and so are numbers with more digits than JavaScript keeps.
 */
export function parseWholeJson(text: string): unknown {
  const value: unknown = JSON.parse(text);
  const objects: Set<unknown>[] = [];
  for (const [part, string, colon] of text.matchAll(parts)) {
    if (part === '{') objects.push(new Set());
    else if (part === '}') objects.pop();
    else if (!string && part.replace(/\D/g, '').length > 15)
      throw new SyntaxError(`${part} has too many digits. Write it as a text, in quotation marks.`);
    else if (string && colon) {
      const names = objects.at(-1)!;
      const name = JSON.parse(string);
      if (names.has(name)) throw new SyntaxError(`${string} stands twice in the same object.`);
      names.add(name);
    }
  }
  return value;
}
