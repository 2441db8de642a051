import { readHeader, readIniLines, sectionName } from './ini.ts';

/** The lines from a header, or from the start of the file, up to the next header. */
interface Section {
  name?: string | undefined;
  lines: string[];
}

/** What a section of the user's shall say. */
export interface SectionValues {
  values: Record<string, string>;
  /** What stands between a key and its value. */
  separator: '=' | ' = ';
  /** Whether the section's other keys stay. */
  keepOthers: boolean;
}

/** Takes out the sections of these names. Everything else stays as it is, to the last character. */
export function removeIniSections(
  text: string,
  names: readonly string[],
): { text: string; removed: boolean } {
  let removed = false;
  const edited = editSections(text, (sections) => {
    const kept = sections.filter((section) => !isNamed(section, names));
    removed = kept.length < sections.length;
    return kept;
  });
  return { text: edited, removed };
}

/**
 * Sets values in the sections of these names, or in a new last section that has the first of them. Everything else
 * stays as it is, to the last character, and so do the comments in the section.
 */
export function setIniValues(text: string, names: readonly string[], change: SectionValues): string {
  return editSections(text, (sections, lineEnd) => {
    const found = sections.some((section) => isNamed(section, names));
    const header = `[${names[0]}]${lineEnd}`;
    const all = found ? sections : [...sections, { name: readHeader(header), lines: [header] }];
    return all.map((section) => (isNamed(section, names) ? setValues(section, change, lineEnd) : section));
  });
}

function isNamed({ name }: Section, names: readonly string[]): boolean {
  return name !== undefined && names.map(sectionName).includes(name);
}

function setValues({ name, lines }: Section, change: SectionValues, lineEnd: string): Section {
  const { values, separator, keepOthers } = change;
  const [header = '', ...body] = lines;
  const keys = readIniLines(body).map(({ key }) => key);
  // Indented as the lines beside it: deeper ones would count as a part of its value.
  const write = (key: string, beside = '') =>
    `${/^\s*/.exec(beside)?.[0]}${key}${separator}${toBytes(values[key] ?? '')}${lineEnd}`;
  const firstValue = body[keys.findIndex((key) => key !== undefined)];
  const missing = Object.keys(values).filter((key) => !keys.includes(key));
  return {
    name,
    lines: [
      header,
      ...missing.map((key) => write(key, firstValue)),
      ...body.flatMap((line, index) => {
        const key = keys[index];
        if (key !== undefined && Object.hasOwn(values, key)) return write(key, line);
        return keepOthers || /^\s*(?:[;#]|$)/.test(line) ? line : [];
      }),
    ],
  };
}

/** A value in UTF-8, one character for each byte. */
function toBytes(value: string): string {
  return Buffer.from(value).toString('latin1');
}

/** Hands a text out as sections and joins what comes back, with the line ends that the text has. */
function editSections(text: string, edit: (sections: Section[], lineEnd: string) => Section[]): string {
  // The byte order mark belongs to the file, not to its first section.
  const [, mark = '', body = ''] = /^(\u00ef\u00bb\u00bf)?(.*)$/s.exec(text) ?? [];
  const lineEnd = /^[^\n]*\r\n/.test(body) ? '\r\n' : '\n';
  const isOpen = body !== '' && !body.endsWith('\n');
  const lines = `${body}${isOpen ? lineEnd : ''}`.match(/[^\n]*\n/g) ?? [];

  const sections: Section[] = [{ lines: [] }];
  for (const line of lines) {
    // What only resembles a header is one to some tools, so it never belongs to the section above.
    if (/^\s*\[/.test(line)) sections.push({ name: readHeader(line), lines: [] });
    sections.at(-1)?.lines.push(line);
  }
  const edited = edit(sections, lineEnd)
    .flatMap((section) => section.lines)
    .join('');
  if (!isOpen) return mark + edited;
  return mark + edited.slice(0, edited.endsWith(lineEnd) ? -lineEnd.length : -1);
}
