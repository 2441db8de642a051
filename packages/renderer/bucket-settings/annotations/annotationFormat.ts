/** How a content is shown and checked. S3 knows nothing of it. */
export type AnnotationFormat = 'text' | 'json';

/** A small content that is nested deeply enough would grow to gigabytes. */
const longestIndented = 8 * 1024 ** 2;

/** Finds out whether a content is JSON, and indents it then. */
export function formatAnnotationContent(content: string): { format: AnnotationFormat; text: string } {
  // A number alone is JSON too, but nobody means it so.
  const isJson = /^\s*[[{]/.test(content) && !validateAnnotationJson(content, 'json');
  if (!isJson) return { format: 'text', text: content };
  return { format: 'json', text: indentJson(content) ?? content };
}

/** What is wrong with a content that should have this format. */
export function validateAnnotationJson(content: string, format: AnnotationFormat): string | undefined {
  if (format === 'text') return undefined;
  try {
    JSON.parse(content);
    return undefined;
  } catch (error) {
    return `Invalid JSON: ${(error as Error).message || 'parse error'}`;
  }
}

const jsonTokens = /"(?:[^"\\]+|\\.)*"|[[{]\s*[\]}]|[[\]{},:]|[^\s"[\]{},:]+/g;

/** Changes nothing but the blanks between the values: parsed and printed anew, long numbers would be other ones. */
function indentJson(json: string): string | undefined {
  let indented = '';
  let depth = 0;
  const nextLine = () => `\n${'  '.repeat(depth)}`;
  for (const [token] of json.matchAll(jsonTokens)) {
    if (token === '{' || token === '[') {
      depth++;
      indented += token + nextLine();
    } else if (token === '}' || token === ']') {
      depth--;
      indented += nextLine() + token;
    } else if (token === ',') indented += token + nextLine();
    else if (token === ':') indented += ': ';
    else indented += /^[[{]/.test(token) ? token.replace(/\s+/, '') : token;
    if (indented.length > longestIndented) return undefined;
  }
  return indented;
}
