import { randomBytes } from 'node:crypto';

/** A name that nothing else has, for what is kept. It begins with its kind, such as "mv". */
export function newId(kind: string): string {
  return `${kind}_${Date.now().toString(36)}_${randomBytes(4).toString('hex')}`;
}
