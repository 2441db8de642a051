// Marks that no screen shows: most turn the direction of what follows, the others have no width. Joiners stay, as
// Persian words and many emoji need them.
const marks = /[\u061c\u200b\u200e\u200f\u2028-\u202e\u2060\u2066-\u2069\ufeff]/g;

/**
 * A text with others' names in it, as it is to be shown: a mark that would turn the direction is seen, not obeyed, so
 * that "gpj.exe" cannot pass for "exe.jpg". Letters written from right to left keep their direction. Each mark becomes
 * one character, so places in the text stay the same.
 */
export function visibleText(text: string): string {
  return text.replace(marks, '\ufffd');
}

/** A name as it is to be shown: like `visibleText`, and on one line, with a sign for each control character. */
export function visibleName(name: string): string {
  return visibleText(name).replace(/\p{Cc}/gu, signOf);
}

function signOf(control: string): string {
  const code = control.charCodeAt(0);
  if (code < 0x20) return String.fromCharCode(0x2400 + code);
  return code === 0x7f ? '\u2421' : '\ufffd';
}
