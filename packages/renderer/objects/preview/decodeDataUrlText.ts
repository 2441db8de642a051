/** Marks at a text's beginning that tell its encoding. */
const byteOrderMarks: [string, number[]][] = [
  ['utf-8', [0xef, 0xbb, 0xbf]],
  ['utf-16le', [0xff, 0xfe]],
  ['utf-16be', [0xfe, 0xff]],
];

/** The text of a data URL, up to a number of UTF-16 units. No more of it is decoded than that may need. */
export function decodeDataUrlText(
  dataUrl: string,
  charset: string | undefined,
  limit: number,
): { text: string; truncated: boolean } {
  const payload = payloadOf(dataUrl);
  // No encoding takes more than four bytes for one unit. Whole groups of four characters hold three bytes each.
  const needed = Math.ceil((limit * 4 + 8) / 3) * 4;
  const bytes = decodeBase64(payload.slice(0, needed));
  const text = decoderFor(bytes, charset).decode(bytes);
  if (payload.length <= needed && text.length <= limit) return { text, truncated: false };
  // The limit may fall between the two units of one character.
  return { text: text.slice(0, limit).replace(/[\ud800-\udbff]$/, ''), truncated: true };
}

/** What follows the type in a data URL. */
export function payloadOf(dataUrl: string): string {
  return dataUrl.slice(dataUrl.indexOf(',') + 1);
}

/** The bytes of a text in Base64. */
export function decodeBase64(text: string): Uint8Array<ArrayBuffer> {
  const binary = atob(text);
  const bytes = new Uint8Array(binary.length);
  for (let index = 0; index < binary.length; index++) bytes[index] = binary.charCodeAt(index);
  return bytes;
}

/** Decodes by the text's mark, which it leaves out, or else by the charset. */
function decoderFor(bytes: Uint8Array, charset = 'utf-8'): TextDecoder {
  const marked = byteOrderMarks.find(([, mark]) => mark.every((byte, index) => bytes[index] === byte));
  try {
    return new TextDecoder(marked?.[0] ?? charset);
  } catch {
    // Nobody knows a charset of that name.
    return new TextDecoder();
  }
}
