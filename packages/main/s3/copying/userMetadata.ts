import querystring from 'node:querystring';

type Texts = Record<string, string>;

/** What users have noted about an object, in their own letters. */
export function readUserMetadata(found: Texts = {}): Texts {
  return Object.fromEntries(Object.entries(found).map(([name, text]) => [name, fromAscii(text)]));
}

/** Metadata in the form that S3 takes. What an object has already goes back as it came. */
export function toUserMetadata(wanted: Texts, found: Texts = {}): Texts {
  const entries = Object.entries(wanted).map(([name, value]) => {
    const before = Object.hasOwn(found, name) ? found[name] : undefined;
    const isKept = before !== undefined && [before, fromAscii(before)].includes(value);
    return [name, isKept ? before : inAscii(value)];
  });
  return Object.fromEntries(entries);
}

/** Writes other letters as e-mails do in their headers (RFC 2047): S3 reads that, and keeps the text itself. */
function inAscii(text: string): string {
  if (/^[ -~]*$/.test(text)) return text;
  // No word may be longer than 75 characters.
  const words = text.match(/.{1,11}/gsu) ?? [];
  return words.map((word) => `=?UTF-8?B?${Buffer.from(word).toString('base64')}?=`).join(' ');
}

/** S3 answers so, too, in either of the two forms. Blanks between words only separate them. */
function fromAscii(text: string): string {
  return text.replace(/=\?UTF-8\?([BQ])\?([^?]*)\?=(\s+(?==\?))?/gi, (_, form: string, word: string) =>
    form.toUpperCase() === 'B'
      ? Buffer.from(word, 'base64').toString()
      : querystring.unescape(word.replaceAll('%', '%25').replaceAll('_', ' ').replaceAll('=', '%')),
  );
}
