import { useStore } from 'zustand';
import { credentialsStore } from './credentialsStore.ts';
import { regionStore } from './regionStore.ts';

/** Names the active connection: each account, role and server has another text. */
export function connectionKey(): string {
  const connection = credentialsStore.getState();
  const role = connection.ssoMetadata;
  return JSON.stringify([
    connection.profileName,
    connection.credentialType,
    connection.accessKeyId,
    connection.endpointUrl,
    connection.forcePathStyle,
    role?.accountId,
    role?.roleName,
    role?.startUrl,
  ]);
}

/** What a cached answer holds for: it belongs into the query's key. */
export function useConnectionKey(): { region: string; connection: string } {
  return {
    region: useStore(regionStore, ({ region }) => region),
    connection: useStore(credentialsStore, connectionKey),
  };
}
