/** The longest text that can be copied. */
export const MAX_CLIPBOARD_LENGTH = 2 ** 20;
