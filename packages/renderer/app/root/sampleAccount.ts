import type { SavedAccount } from '../../connections/index.ts';

/** A saved account for tests, named by its id. */
export function sampleAccount(id: string): SavedAccount {
  return { id, label: id, authMethod: 'accessKey', region: 'eu-west-1', createdAt: '' };
}
