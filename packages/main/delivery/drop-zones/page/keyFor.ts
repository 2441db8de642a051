/** What S3 takes at most, in bytes. */
const longestKey = 1024;

/** A key that no other file has, also of the same name. Whoever sends the page on cannot guess it. */
export function keyFor(keyPrefix: string, fileName: string): string {
  const letters = crypto.getRandomValues(new Uint8Array(10));
  const word = [...letters].map((letter) => (letter % 36).toString(36)).join('');
  // S3 would put the name into the place of "${filename}", and browsers change line breaks.
  // biome-ignore lint/suspicious/noControlCharactersInRegex: names may hold them.
  const name = fileName.replace(/[\0-\x1f\x7f/\\]|\$(?=\{)/g, '_');
  const start = `${keyPrefix}${word}-`;
  const room = longestKey - bytesOf(start);
  const [, stem = '', ending = ''] = /^(.*?)(\.[^.]{1,20})?$/s.exec(name) ?? [];
  let kept = [...stem];
  while (bytesOf(kept.join('') + ending) > room) kept = kept.slice(0, -1);
  return start + kept.join('') + ending;
}

const bytesOf = (text: string) => new TextEncoder().encode(text).length;
