/** Texts with the colon that makes them names, numbers, and the ends of objects. */
const parts = /("(?:[^"\\]|\\.)*")(\s*:)?|-?\d[\d.eE+-]*|[{}]/g;

/** The digits of a number that count, and where its point stands among them. */
function digitsOf(number: string): string {
  const [, whole = '', fraction = '', exponent = '0'] = /(\d+)(?:\.(\d*))?(?:e([+-]?\d+))?/i.exec(number)!;
  const digits = (whole + fraction).replace(/^0+/, '');
  const counting = digits.replace(/0+$/, '');
  return `${counting}e${counting && digits.length - fraction.length + Number(exponent)}`;
}

/** Whether a number of a JSON text is still the same once JavaScript has read it. */
export function keepsNumber(number: string): boolean {
  const read = Number(number);
  if (!Number.isFinite(read)) return false;
  const kept = String(read);
  return kept === number || digitsOf(number) === digitsOf(kept);
}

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
    else if (!string && !keepsNumber(part))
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
