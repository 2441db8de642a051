import { isRecord } from '../../answers/isRecord.ts';
import { textsOf } from '../policy-checks/listOf.ts';

/** How a principal is edited: as everyone, as a list of one kind, or as the JSON that it is. */
export type PrincipalType = 'wildcard' | 'aws' | 'service' | 'json';

const listedTypes = { AWS: 'aws', Service: 'service' } as const;

/** The type of a principal, with its values where it is a list. */
export function readPrincipal(principal: unknown): { type: PrincipalType; values: readonly string[] } {
  if (principal === '*') return { type: 'wildcard', values: [] };
  const [[kind, value] = [], ...others] = isRecord(principal) ? Object.entries(principal) : [];
  const values = textsOf(value);
  return (kind === 'AWS' || kind === 'Service') && values.length > 0 && others.length === 0
    ? { type: listedTypes[kind], values }
    : { type: 'json', values: [] };
}

/** Tells whom a statement is for. */
export function describePrincipal(principal: unknown): string {
  if (principal === undefined) return '';
  const { type, values } = readPrincipal(principal);
  if (type === 'wildcard') return 'Everyone (*)';
  if (type === 'aws') return `AWS: ${describeFirst(values, 2)}`;
  if (type === 'service') return `Service: ${values.join(', ')}`;
  return typeof principal === 'string' ? principal : JSON.stringify(principal);
}

/** The first of several, and how many more there are. */
export function describeFirst(values: readonly string[], count: number): string {
  const more = values.length - count;
  return values.slice(0, count).join(', ') + (more > 0 ? ` +${more} more` : '');
}
