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

/** How a server has what people write. */
export interface FilterForm {
  read: (value: string) => string;
  write: (text: string) => string;
}

const encoded: FilterForm = { read: fromFilterValue, write: toFilterValue };
const asTyped: FilterForm = { read: (value) => value, write: (text) => text };

/** Only AWS has the conditions for keys encoded. */
export function filterFormOf({ config }: { config: { isCustomEndpoint?: boolean | undefined } }): FilterForm {
  return config.isCustomEndpoint ? asTyped : encoded;
}
