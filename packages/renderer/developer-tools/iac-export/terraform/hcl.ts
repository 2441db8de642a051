/** A piece of code among values, such as a reference to a resource. */
export class Code {
  readonly text: string;

  constructor(text: string) {
    this.text = text;
  }
}

type Value = string | number | boolean | Code | readonly string[] | Readonly<Map<string, string>>;

/** A record stands for a block, and a list of records for blocks of the same name. What is undefined is left out. */
export interface Body {
  [name: string]: Value | Body | readonly Body[] | undefined;
}

/** Writes a block with all that is in it. `head` is its type with its labels. */
export function block(head: string, body: Body, indent = ''): string {
  const inner = `${indent}  `;
  const attributes: [name: string, value: Value][] = [];
  const blocks: string[] = [];
  for (const [name, value] of Object.entries(body)) {
    if (value === undefined || (Array.isArray(value) && value.length === 0)) continue;
    const bodies = bodiesOf(value);
    if (bodies) blocks.push(...bodies.map((each) => block(name, each, inner)));
    else attributes.push([name, value as Value]);
  }
  const width = Math.max(0, ...attributes.map(([name]) => name.length));
  const lines = attributes.map(([name, value]) => `${inner}${name.padEnd(width)} = ${write(value)}`);
  const parts = [lines.join('\n'), ...blocks].filter(Boolean);
  return parts.length ? `${indent}${head} {\n${parts.join('\n\n')}\n${indent}}` : `${indent}${head} {}`;
}

function bodiesOf(value: Value | Body | readonly Body[]): Body[] | undefined {
  const isBody = (each: unknown) =>
    typeof each === 'object' && !(each instanceof Code || each instanceof Map || Array.isArray(each));
  const all = [value].flat() as Body[];
  return all.length > 0 && all.every(isBody) ? all : undefined;
}

function write(value: Value): string {
  if (value instanceof Code) return value.text;
  if (value instanceof Map)
    return `{ ${Array.from(value, ([name, text]) => `${quote(name)} = ${quote(text)}`).join(', ')} }`;
  if (Array.isArray(value)) return `[${value.map(quote).join(', ')}]`;
  return typeof value === 'string' ? quote(value) : String(value);
}

/** JSON has them, Terraform does not. */
const unknownEscapes: Record<string, string> = { '\\b': '\\u0008', '\\f': '\\u000c' };

/** A text in which nothing is live. */
export function quote(text: string): string {
  return JSON.stringify(text.toWellFormed())
    .replace(/\\./g, (known) => unknownEscapes[known] ?? known)
    .replace(/([$%]*)([$%])(?=\{)/g, (_, before: string, last: string) => escapeAll(before) + last + last);
}

/** Doubled, several marks in a row would leave open which of them is escaped. */
const escapeAll = (marks: string) => marks.replaceAll('$', '\\u0024').replaceAll('%', '\\u0025');

/** A JSON document as Terraform reads one. */
export function toHcl(value: unknown, indent: string): string {
  if (value instanceof Code) return value.text;
  if (typeof value === 'string') return quote(value);
  if (typeof value !== 'object' || value === null) return String(value);
  const inner = `${indent}    `;
  const [open, close, entries] = Array.isArray(value)
    ? ['[', ']', value.map((each) => toHcl(each, inner))]
    : ['{', '}', Object.entries(value).map(([name, each]) => `${quote(name)}: ${toHcl(each, inner)}`)];
  if (entries.length === 0) return open + close;
  return `${open}\n${entries.map((entry) => inner + entry).join(',\n')}\n${indent}${close}`;
}
