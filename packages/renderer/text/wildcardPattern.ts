/**
 * Finds the text, in either case unless other flags are given. "*" stands for any characters and "?" for one; with them,
 * or when asked to, only what is like the text as a whole counts.
 */
export function wildcardPattern(text: string, isWhole: boolean, flags = 'isu'): RegExp {
  const [start = '', ...rest] = text
    .split(/\*+/)
    .map((piece) => piece.replace(/[\\^$.+|/()[\]{}]/g, '\\$&').replaceAll('?', '.'));
  if (!rest.length) return new RegExp(isWhole || text.includes('?') ? `^${start}$` : start, flags);
  const end = rest.pop();
  // What a lookahead has found stays found, so each piece is looked for once, however many there are.
  const middle = rest.map((piece, index) => `(?=(.*?${piece}))\\${index + 1}`).join('');
  return new RegExp(`^${start}${middle}.*${end}$`, flags);
}
