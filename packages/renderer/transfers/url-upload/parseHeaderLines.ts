/** Header names with their values. Several lines of one name leave the last. */
export type HeaderMap = Record<string, string>;

/** Reads "Name: value" lines. Empty lines count for nothing, nor do those that begin with "#". */
export function parseHeaderLines(text: string): HeaderMap {
  const lines = text.split(/\r?\n/).map((line) => line.trim());
  return Object.fromEntries(lines.filter((line) => line && !line.startsWith('#')).map(parseLine));
}

function parseLine(line: string): [name: string, value: string] {
  const colon = line.indexOf(':');
  if (colon < 0) throw new Error(`Invalid header line "${line}". Expected "Header-Name: value".`);
  const name = line.slice(0, colon).trim();
  if (!name) throw new Error(`Header name is empty in "${line}".`);
  const value = line.slice(colon + 1).trim();
  if (!canBeSent(name, value)) throw new Error(`The header "${name}" has characters that cannot be sent.`);
  return [name, value];
}

/** Typographic quotes, for example, come along when a text is copied from a document. */
function canBeSent(name: string, value: string): boolean {
  try {
    return new Headers([[name, value]]) !== undefined;
  } catch {
    return false;
  }
}
