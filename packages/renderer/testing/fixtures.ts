import type { Api } from '@corvane/bridge/api.ts';
import type { SavedAccount } from '../connections/index.ts';
import type { ObjectListItem } from '../window/index.ts';

/** A file as the browser lists it. */
export function listedFile(key: string, more: Partial<ObjectListItem> = {}): ObjectListItem {
  return {
    key,
    displayName: key.slice(key.lastIndexOf('/') + 1),
    isFolder: false,
    size: 1536,
    lastModified: new Date('2026-07-31T10:00:00.500Z'),
    storageClass: 'STANDARD',
    ...more,
  };
}

/** A saved profile whose name is its id. */
export function savedAccount(id: string, more: Partial<SavedAccount> = {}): SavedAccount {
  return { id, label: id, authMethod: 'accessKey', region: 'eu-west-1', createdAt: '', ...more };
}

/** For `answerApi`: a profile on which nothing can be changed. */
export const readOnlyProfile: Partial<Api> = {
  zavuGuardGet: async () => ({ success: true, profile: 'a', guard: { readOnly: true } }),
};
