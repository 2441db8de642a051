/** Whether a value from the window is a text with more than blanks in it. */
export function isFilled(value: unknown): value is string {
  return typeof value === 'string' && value.trim() !== '';
}

/** Whether a value from the window can be a key, which may also be made of blanks. */
export function isKey(value: unknown): value is string {
  return typeof value === 'string' && value !== '';
}
