import { createStore } from 'zustand';
import { persist } from 'zustand/middleware';
import type { Connection, SsoMetadata } from './connection.ts';
import { regionStore } from './regionStore.ts';
import { credentialStorage } from './storedCredentials.ts';

interface ConnectionState extends Connection {
  /** Always empty in the window, as the token is absent. */
  secretAccessKey: string;
  sessionToken: string | undefined;
  buckets: string[];
}

interface ManagedSession {
  credentialType: Connection['credentialType'];
  accessKeyId?: string | undefined;
  region: string;
  endpointUrl?: string | undefined;
  forcePathStyle?: boolean | undefined;
  ssoMetadata?: SsoMetadata | undefined;
}

interface CredentialsState extends ConnectionState {
  /** Shows an SSO session, and its Region as the selected one. */
  setSSOCredentials(session: { region: string; ssoMetadata: SsoMetadata }): void;
  /** Shows a session whose keys the main process holds, and its Region as the selected one. */
  setManagedSession(session: ManagedSession): void;
  getCredentials(): Pick<
    ConnectionState,
    | 'accessKeyId'
    | 'secretAccessKey'
    | 'sessionToken'
    | 'region'
    | 'profileName'
    | 'credentialType'
    | 'endpointUrl'
    | 'forcePathStyle'
  >;
  getSSOMetadata(): SsoMetadata | undefined;
  setProfileName(profileName: string): void;
  getProfileName(): string;
  setBuckets(buckets: string[]): void;
  getBuckets(): string[];
  /** Shows that nobody is signed in, and lets the main process forget the stored connection. */
  resetCredentials(): void;
}

const nobody: ConnectionState = {
  credentialType: 'accessKey',
  accessKeyId: '',
  secretAccessKey: '',
  sessionToken: undefined,
  region: '',
  endpointUrl: undefined,
  forcePathStyle: undefined,
  profileName: '',
  buckets: [],
  hasStoredSecret: false,
  ssoMetadata: undefined,
};

/** The active connection: who is signed in, where, and with which buckets. */
export const credentialsStore = createStore<CredentialsState>()(
  persist(
    (set, get) => ({
      ...nobody,
      setSSOCredentials: (session) => get().setManagedSession({ ...session, credentialType: 'sso' }),
      setManagedSession({ credentialType, accessKeyId, region, endpointUrl, forcePathStyle, ssoMetadata }) {
        regionStore.getState().setRegion(region);
        set({
          credentialType,
          accessKeyId: accessKeyId || `${credentialType.toUpperCase()}_MANAGED`,
          region,
          endpointUrl: endpointUrl || undefined,
          forcePathStyle: endpointUrl ? forcePathStyle !== false : undefined,
          ssoMetadata,
          hasStoredSecret: false,
        });
      },
      getCredentials() {
        const { accessKeyId, secretAccessKey, sessionToken, region } = get();
        const { profileName, credentialType, endpointUrl, forcePathStyle } = get();
        return {
          accessKeyId,
          secretAccessKey,
          sessionToken,
          region,
          profileName,
          credentialType,
          endpointUrl,
          forcePathStyle,
        };
      },
      getSSOMetadata: () => get().ssoMetadata,
      setProfileName: (profileName) => set({ profileName }),
      getProfileName: () => get().profileName,
      setBuckets: (buckets) => set({ buckets }),
      getBuckets: () => get().buckets,
      resetCredentials: () => set(nobody),
    }),
    {
      name: 'aws-credentials',
      version: 5,
      storage: credentialStorage,
      partialize: (state): Connection => ({
        credentialType: state.credentialType,
        accessKeyId: state.accessKeyId,
        region: state.region,
        endpointUrl: state.endpointUrl,
        forcePathStyle: state.forcePathStyle,
        profileName: state.profileName,
        ssoMetadata: state.ssoMetadata,
        hasStoredSecret: state.hasStoredSecret,
      }),
    },
  ),
);

/** Shows that nobody is signed in. The stored connection stays in the main process for the next start. */
export function showSignedOut(): void {
  credentialsStore.setState({ ...nobody, hasStoredSecret: true });
}
