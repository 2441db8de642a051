// biome-ignore lint/suspicious/noControlCharactersInRegex: these are what is looked for.
const controlCharacters = /[\0-\x1f]/;

/** Whether a text has characters that rclone would not take as a part of a name. */
export const hasControlCharacters = (text: string): boolean => controlCharacters.test(text);
