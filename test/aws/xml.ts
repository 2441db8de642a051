/** Text as XML has it. Control characters are escaped too: a parser turns a bare carriage return into a line feed. */
export function escapeXml(text: string): string {
  return text.replace(/[&<>"\p{Cc}]/gu, (c) => `&#${c.charCodeAt(0)};`);
}

const named: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" };

export function unescapeXml(text: string): string {
  return text.replace(/&(#x?)?(\w+);/gi, (_all, kind: string | undefined, code: string) =>
    kind ? String.fromCodePoint(Number.parseInt(code, kind === '#' ? 10 : 16)) : (named[code] ?? ''),
  );
}
