/*
 * Reads single fields of a request and throws BAD_REQUEST for a wrong one, so that the methods
 * work with checked texts.
 */
import { DriveError } from '../engine/driveError.ts';
import type { ItemKind } from '../items/item.ts';

/** What a component has sent with a request: whatever it likes. */
export type Params = Record<string, unknown>;

const badRequest = (message: string) => new DriveError('BAD_REQUEST', message);
const longest = 4096;

export function textOf(params: Params, name: string, most = longest): string {
  const text = optionalText(params, name, most);
  if (text === null) throw badRequest(`${name} is required.`);
  return text;
}

export function optionalText(params: Params, name: string, most = longest): string | null {
  // A missing field and an explicit null count the same. An empty text is neither, and passes even
  // where the field is required.
  const value = params[name] ?? null;
  if (value === null) return null;
  // The limit itself is allowed: with 64, a text of 64 characters passes and one of 65 is refused.
  if (typeof value !== 'string' || value.length > most) throw badRequest(`${name} is invalid.`);
  return value;
}

export function kindOf({ kind }: Params): ItemKind {
  if (kind !== 'file' && kind !== 'folder') throw badRequest('kind must be file or folder.');
  return kind;
}

export const nameIn = (params: Params) => textOf(params, 'name', 1024);
export const eTagIn = (params: Params, name: 'expectedEtag' | 'baseEtag') => optionalText(params, name, 256);
