/**
 * A beginning or end of keys as a notification of AWS takes it: in the form that its events have for keys, with "+" for a
 * blank and special characters but "/" encoded. As typed, "my photos/" would never match.
 */
export function toFilterValue(text: string): string {
  return encodeURIComponent(text.toWellFormed()).replaceAll('%2F', '/').replaceAll('%20', '+');
}

/** What a notification's condition says of keys, as people write them. */
export function fromFilterValue(value: string): string {
  try {
    return decodeURIComponent(value.replaceAll('+', ' '));
  } catch {
    // Another program has written it as typed.
    return value;
  }
}
