/** The values of a section. Keys are in lower case, those of nested values read `parent.child`. */
export type IniSection = Partial<Record<string, string>>;

/** The sections by their names, in the order of the file. */
export type IniDocument = ReadonlyMap<string, IniSection>;

/** What one line says; nothing for blank lines, comments and what cannot be read. */
interface IniLine {
  header?: string;
  key?: string;
  value?: string;
}

/** Reads the text of an AWS config or credentials file as the AWS tools do. Never fails. */
export function parseAwsIni(text: string): IniDocument {
  const document = new Map<string, IniSection>();
  let section: IniSection | undefined;
  for (const { header, key, value } of readIniLines(text.split('\n'))) {
    if (header !== undefined) {
      section = document.get(header) ?? {};
      document.set(header, section);
    } else if (section && key !== undefined) {
      section[key] = value;
    }
  }
  return document;
}

/** Tells of each line what it says. */
export function readIniLines(lines: readonly string[]): IniLine[] {
  let parent: { name: string; indent: number } | undefined;
  return lines.map((line) => {
    const text = line.trim();
    if (/^(?:[;#]|$)/.test(text)) return {};
    const header = readHeader(text);
    if (header !== undefined) {
      parent = undefined;
      return { header };
    }
    const equals = text.indexOf('=');
    if (equals < 1) return {};
    const name = text.slice(0, equals).trim().toLowerCase();
    // A comment needs white space before it, as keys may contain its signs.
    const value = text
      .slice(equals + 1)
      .replace(/\s[;#].*/s, '')
      .trim();
    const indent = line.search(/\S/);
    if (parent && indent > parent.indent) return { key: `${parent.name}.${name}`, value };
    parent = value === '' ? { name, indent } : undefined;
    return { key: name, value };
  });
}

/** The name of the section that a line opens. */
export function readHeader(line: string): string | undefined {
  const name = /^\s*\[([^\]]*)\]\s*(?:[;#].*)?$/s.exec(line)?.[1];
  return name === undefined ? undefined : sectionName(name);
}

/** A section's name as it is compared: how much white space stands in it does not matter. */
export function sectionName(text: string): string {
  return text.trim().replace(/\s+/g, ' ');
}
