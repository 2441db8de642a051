import { connectionKey } from '../stores/connectionKey.ts';
import { untilSessionSettles } from './actualSession.ts';

/** Fails once another connection is in use than the one that an action was begun on: its buckets may have the same names. */
export async function expectConnection(key: string): Promise<void> {
  await untilSessionSettles();
  if (connectionKey() !== key) throw new Error('You have switched to another connection meanwhile.');
}
