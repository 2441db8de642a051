import { type Comparison, fieldNames } from './compareField.ts';

/** A piece of a filter, with the text that it was read from. */
export type FilterToken = { source: string } & (
  | { kind: 'field'; field: string; comparison: Comparison }
  | { kind: 'text'; value: string; isQuoted: boolean }
  | { kind: '(' | ')' | 'AND' | 'OR' | 'NOT' }
);

const piecePattern = new RegExp(
  [
    `(?<field>${fieldNames.join('|')})\\s*(?<comparison>>=|<=|!=|[:=<>])`,
    '(?<bracket>[()])',
    '"(?<quoted>[^"]*)"?',
    // "100 MB" is one word.
    '(?<word>[\\d.]+\\s+[KMGT]?B(?![^\\s()])|[^\\s()"][^\\s()]*)',
  ].join('|'),
  'gi',
);

/** Reads the pieces of a filter. Words that follow each other are one text, unless they begin with a field's value. */
export function readFilterTokens(filter: string): FilterToken[] {
  const tokens: FilterToken[] = [];
  const pieces = [...filter.matchAll(piecePattern)];
  /** Where the text began that the next word continues. */
  let textStart: number | undefined;
  for (const [index, { 0: source, index: start, groups = {} }] of pieces.entries()) {
    const { field, comparison, bracket, quoted, word = '' } = groups;
    const before = tokens.at(-1)?.kind;
    const next = pieces[index + 1]?.groups;
    const isAfterWord = textStart !== undefined;
    const wordStart = textStart ?? start;
    textStart = undefined;
    if (field) {
      tokens.push({
        source: field,
        kind: 'field',
        field: field.toLowerCase(),
        comparison: comparison as Comparison,
      });
    } else if (bracket) {
      tokens.push({ source, kind: bracket as '(' | ')' });
    } else if (quoted !== undefined) {
      tokens.push({ source, kind: 'text', value: quoted, isQuoted: true });
    } else if (
      /^(AND|OR|NOT)$/.test(word) ||
      // In small letters the operators may be text, where text can stand.
      (/^(and|or|not)$/i.test(word) &&
        (next?.field || next?.bracket === '(' || (!isAfterWord && (before === 'text' || before === ')'))))
    ) {
      tokens.push({ source, kind: word.toUpperCase() as 'AND' | 'OR' | 'NOT' });
    } else {
      if (isAfterWord) tokens.pop();
      if (before !== 'field') textStart = wordStart;
      const value = filter.slice(wordStart, start + source.length);
      tokens.push({ source: value, kind: 'text', value, isQuoted: false });
    }
  }
  return tokens;
}
