/** Text as XML has it. Control characters are escaped too: a parser turns a bare carriage return into a line feed. */
export function escapeXml(text: string): string {
  return text.replace(/[&<>"\p{Cc}]/gu, (c) => `&#${c.charCodeAt(0)};`);
}

/** The text of the first element of this name. */
export function textOf(xml: string, name: string): string | undefined {
  const text = new RegExp(`<${name}>(.*?)</${name}>`, 's').exec(xml)?.[1];
  return text === undefined ? undefined : unescapeXml(text);
}

const named: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" };

function unescapeXml(text: string): string {
  return text.replace(/&(#x?)?(\w+);/gi, (_all, kind: string | undefined, code: string) =>
    kind ? String.fromCodePoint(Number.parseInt(code, kind === '#' ? 10 : 16)) : (named[code] ?? ''),
  );
}
