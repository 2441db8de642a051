import { Scalar, stringify } from 'yaml';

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

/** Writes a part of a template. What older readers would take for a number, a date or a yes is quoted. */
export function toYaml(part: object): string {
  return stringify(part, {
    compat: 'yaml-1.1',
    singleQuote: true,
    lineWidth: 0,
    keepUndefined: false,
    aliasDuplicateObjects: false,
  }).trimEnd();
}
