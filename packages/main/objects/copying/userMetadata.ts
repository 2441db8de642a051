type Texts = Record<string, string>;

/** User metadata in the form that S3 takes. What an object has already goes back as it came. */
export function toUserMetadata(wanted: Texts, found: Texts = {}): Texts {
  const entries = Object.entries(wanted).map(([name, value]) => [
    name,
    value === found[name] ? value : inAscii(value),
  ]);
  return Object.fromEntries(entries);
}

/** Writes other letters as e-mails do in their headers (RFC 2047): S3 reads that, and keeps the text itself. */
function inAscii(text: string): string {
  if (/^[ -~]*$/.test(text)) return text;
  // No word may be longer than 75 characters.
  const words = text.match(/.{1,11}/gsu) ?? [];
  return words.map((word) => `=?UTF-8?B?${Buffer.from(word).toString('base64')}?=`).join(' ');
}
