import { Document, Scalar, visit } from 'yaml';

function tagged(tag: string, text: string): Scalar<string> {
  const scalar = new Scalar(text);
  scalar.tag = tag;
  return scalar;
}

/** Stands for a resource of the template. */
export const ref = (id: string) => tagged('!Ref', id);

/** Stands for an attribute of a resource. */
export const getAtt = (id: string, attribute: string) => tagged('!GetAtt', `${id}.${attribute}`);

/** Stands for an attribute with a text behind it, in which nothing else is live. */
export function subAtt(id: string, attribute: string, rest: string): Scalar<string> {
  const scalar = tagged('!Sub', `\${${id}.${attribute}}${rest.replaceAll('${', '${!')}`);
  scalar.type = Scalar.QUOTE_SINGLE;
  return scalar;
}

/** What older readers refuse, or take for the end of a line. */
const hidden = /[\x7f-\x9f\u2028\u2029\ufeff]/g;

/** Writes a part of a template. What older readers would take for a number, a date or a yes is quoted. */
export function toYaml(part: object): string {
  const options = {
    compat: 'yaml-1.1',
    singleQuote: true,
    lineWidth: 0,
    doubleQuotedMinMultiLineLength: Number.POSITIVE_INFINITY,
    keepUndefined: false,
    aliasDuplicateObjects: false,
  } as const;
  const document = new Document(part, options);
  visit(document, {
    Scalar(_, scalar) {
      if (typeof scalar.value !== 'string') return;
      // Any space but the plain one is safe only as an escape, and a mark such as "=" can be a word of the language.
      if (/[^\S ]/.test(scalar.value)) scalar.type = Scalar.QUOTE_DOUBLE;
      else if (/^\W/.test(scalar.value)) scalar.type = Scalar.QUOTE_SINGLE;
    },
  });
  return document
    .toString(options)
    .trimEnd()
    .replace(hidden, (character) => `\\u${character.charCodeAt(0).toString(16).padStart(4, '0')}`);
}
