import type { TableColumn } from '@corvane/bridge/cost/glue.ts';

/** Reads columns as people write them and as CREATE TABLE has them: one a line, its name before its type. */
export function readColumns(text: string): TableColumn[] {
  const lines = text.split('\n').map((line) => line.trim().replace(/,$/, ''));
  return lines.filter(Boolean).map((line) => {
    const [, quoted, plain, type = ''] = /^(?:[`"](.+?)[`"]|(\S+))\s*(.*)$/.exec(line)!;
    return { name: quoted ?? plain!, type: type.trim() };
  });
}

/** What is wrong with columns; nothing when they can be sent. */
export function faultOfColumns(columns: readonly TableColumn[]): string | undefined {
  const untyped = columns.find(({ type }) => !type);
  if (untyped) return `“${untyped.name}” needs a type, as in “${untyped.name} string”.`;
  const names = columns.map(({ name }) => name.toLowerCase());
  const twice = names.find((name, place) => names.indexOf(name) !== place);
  return twice && `“${twice}” is listed twice.`;
}

/** Writes columns as `readColumns` reads them. */
export function writeColumns(columns: readonly TableColumn[]): string {
  return columns.map(({ name, type }) => `${/^\w+$/.test(name) ? name : `\`${name}\``} ${type}`).join('\n');
}
