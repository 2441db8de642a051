/** The languages in which a stack is written. */
export type Language = 'typescript' | 'python';

/** A name or another piece of code, as each language has it. */
export class Code {
  readonly typescript: string;
  readonly python: string;

  constructor(typescript: string, python = typescript) {
    this.typescript = typescript;
    this.python = python;
  }
}

/** A function's call. */
export class Call {
  readonly callee: Code;
  readonly args: readonly unknown[];

  constructor(callee: Code, ...args: readonly unknown[]) {
    this.callee = callee;
    this.args = args;
  }
}

/** A text with pieces of code in it; what is between these is never live. */
export class Template {
  readonly parts: readonly (string | Code)[];

  constructor(...parts: readonly (string | Code)[]) {
    this.parts = parts;
  }
}

/** Named options, by their names in TypeScript. Python has a class for them, and TypeScript where they are `isMade`. */
export class Options {
  readonly type: string;
  readonly fields: Readonly<Record<string, unknown>>;
  readonly isMade: boolean;

  constructor(type: string, fields: Readonly<Record<string, unknown>>, isMade = false) {
    this.type = type;
    this.fields = fields;
    this.isMade = isMade;
  }
}

/** A function by its name in TypeScript, such as "bucket.addToResourcePolicy". */
export function functionNamed(name: string): Code {
  const start = name.lastIndexOf('.') + 1;
  return new Code(name, name.slice(0, start) + inSnakeCase(name.slice(start)));
}

/** What makes an object of a class. */
export const classNamed = (name: string) => new Code(`new ${name}`, name);

const step: Record<Language, string> = { typescript: '  ', python: '    ' };
const pythonWords: Record<string, string> = { true: 'True', false: 'False', null: 'None' };

/** Writes a value. Its further lines stand behind the indent. */
export function write(value: unknown, language: Language, indent = ''): string {
  const inner = indent + step[language];
  const writeAll = (values: readonly unknown[], at: string) =>
    values.map((each) => write(each, language, at));
  const inLines = (entries: readonly string[]) =>
    entries.length ? `\n${entries.map((entry) => `${inner}${entry},\n`).join('')}${indent}` : '';

  if (value instanceof Code) return value[language];
  if (value instanceof Call) return `${value.callee[language]}(${writeAll(value.args, indent).join(', ')})`;
  if (value instanceof Template) return templates[language](value.parts);
  if (value instanceof Options) {
    const fields = inLines(writeFields(value.fields, language, inner));
    if (language === 'python') return `${value.type}(${fields})`;
    return value.isMade ? `new ${value.type}({${fields}})` : `{${fields}}`;
  }
  if (typeof value === 'string') return quotes[language](value);
  if (Array.isArray(value)) {
    const entries = writeAll(value, inner);
    return value.some(hasLines) ? `[${inLines(entries)}]` : `[${entries.join(', ')}]`;
  }
  if (typeof value === 'object' && value !== null) {
    const members = Object.entries(value).map(
      ([name, each]) => `${quotes[language](name)}: ${write(each, language, inner)}`,
    );
    return `{${inLines(members)}}`;
  }
  return (language === 'python' && pythonWords[String(value)]) || String(value);
}

/** Writes each named option by itself. What is undefined is left out. */
export function writeFields(
  fields: Readonly<Record<string, unknown>>,
  language: Language,
  indent: string,
): string[] {
  return Object.entries(fields)
    .filter(([, value]) => value !== undefined)
    .map(([name, value]) => {
      const text = write(value, language, indent);
      return language === 'python' ? `${inSnakeCase(name)}=${text}` : `${name}: ${text}`;
    });
}

const hasLines = (value: unknown) =>
  typeof value === 'object' && !(value instanceof Code || value instanceof Call || value instanceof Template);

const inSnakeCase = (name: string) => name.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`);

/** What stands between double quotes in both languages. */
const escapeText = (text: string) => JSON.stringify(text.toWellFormed()).slice(1, -1);
const withPlainQuotes = (escaped: string) => escaped.replaceAll('\\"', '"');

const quotes: Record<Language, (text: string) => string> = {
  typescript: (text) => `'${withPlainQuotes(escapeText(text)).replaceAll("'", "\\'")}'`,
  python: (text) => `"${escapeText(text)}"`,
};

const templates: Record<Language, (parts: Template['parts']) => string> = {
  typescript(parts) {
    const written = parts.map((part) =>
      typeof part === 'string'
        ? withPlainQuotes(escapeText(part)).replace(/`|\$(?=\{)/g, '\\$&')
        : `\${${part.typescript}}`,
    );
    return `\`${written.join('')}\``;
  },
  python(parts) {
    const written = parts.map((part) =>
      typeof part === 'string' ? escapeText(part).replace(/[{}]/g, '$&$&') : `{${part.python}}`,
    );
    return `f"${written.join('')}"`;
  },
};
