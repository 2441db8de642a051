import type { Api } from '@corvane/bridge/api.ts';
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

/** For `answerApi`: a profile on which nothing can be changed. */
export const readOnlyProfile: Partial<Api> = {
  zavuGuardGet: async () => ({ success: true, profile: 'a', guard: { readOnly: true } }),
};
