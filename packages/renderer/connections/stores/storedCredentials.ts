import type { StoredCredentials } from '@corvane/bridge/connections/savedCredentials.ts';
import type { PersistStorage, StorageValue } from 'zustand/middleware';
import { answerOf } from '../../answers/answerOf.ts';
import type { Connection } from './connection.ts';

/** Where earlier versions kept the connection, in web storage and with its secret. */
const legacyEntry = 'aws-credentials';
const version = 5;

/** Whether the main process has said what it keeps. Before that, an empty store says nothing about it. */
let isRead = false;
/** Whether there may be a record: a sign-in that the window has not heard of yet is not its to forget. */
let mayBeKept = false;

/**
 * The main process's record of the connection, as a storage for the window's store. It records new connections
 * itself, so all that is ever saved here is that there is none any more.
 */
export const credentialStorage: PersistStorage<Connection> = {
  getItem: async () => (await readRecord()) ?? (await takeOverLegacyRecord()),
  setItem(_, { state }) {
    if (state.accessKeyId || state.hasStoredSecret) mayBeKept = true;
    else if (isRead && mayBeKept) return clearRecord();
  },
  removeItem: () => clearRecord(),
};

async function readRecord(): Promise<StorageValue<Connection> | null> {
  try {
    const reply = await api.secureStoreGetCredentials();
    isRead = reply.success;
    if (!reply.success || !reply.credentials) return null;
    mayBeKept = true;
    const { hasSecret, requiresReauthentication: _, ...connection } = reply.credentials;
    return { state: { ...connection, hasStoredSecret: hasSecret === true }, version };
  } catch (error) {
    console.error('[credentialsStore] Failed to read from secure storage:', error);
    return null;
  }
}

/** The entry is removed once its secret is in safe hands; until then it stays for a later start. */
async function takeOverLegacyRecord(): Promise<StorageValue<Connection> | null> {
  try {
    const entry = localStorage.getItem(legacyEntry);
    if (!entry) return null;
    const { state } = JSON.parse(entry) as { state: Partial<Connection & StoredCredentials> };
    const { secretAccessKey = '', sessionToken, ...connection } = state;
    const { accessKeyId = '', region = '', profileName = '', credentialType = 'accessKey' } = connection;
    const known = { ...connection, accessKeyId, region, profileName };
    const isSafe =
      !accessKeyId ||
      (
        await api.secureStoreSaveCredentials({
          ...known,
          credentialType: credentialType as 'accessKey',
          secretAccessKey,
          sessionToken,
        })
      ).success;
    if (isSafe) localStorage.removeItem(legacyEntry);
    return { state: { ...known, credentialType, hasStoredSecret: secretAccessKey !== '' }, version };
  } catch (error) {
    console.error('[credentialsStore] Migration from localStorage failed:', error);
    return null;
  }
}

async function clearRecord(): Promise<void> {
  try {
    await answerOf(api.secureStoreClearCredentials());
    mayBeKept = false;
  } catch (error) {
    console.error('[credentialsStore] Failed to save to secure storage:', error);
  }
}
