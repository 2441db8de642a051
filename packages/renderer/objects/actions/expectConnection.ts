import { connectionKey } from '../../connections/index.ts';

/** Fails once another connection is in use than the one that an action was begun on: its buckets may have the same names. */
export function expectConnection(key: string): void {
  if (connectionKey() !== key) throw new Error('You have switched to another connection meanwhile.');
}
