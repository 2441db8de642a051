// biome-ignore lint/suspicious/noControlCharactersInRegex: these are what is looked for.
const controls = /[\u0000-\u0008\u000b-\u001f\u007f-\u009f]/g;

/**
 * The text of one entry of a log. What others have named or said may be in it: it cannot drive the terminal, and its
 * further lines are set in, so that none passes for an entry of its own.
 */
export function oneEntry(text: string): string {
  const spelled = (control: string) =>
    `\\x${control.charCodeAt(0).toString(16).toUpperCase().padStart(2, '0')}`;
  return text.replace(controls, spelled).replace(/\n(?!$)/g, '\n  ');
}
