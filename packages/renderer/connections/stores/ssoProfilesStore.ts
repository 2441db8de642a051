import { createStore } from 'zustand';
import { persist } from 'zustand/middleware';
import { deviceStorage } from '../../web-storage/deviceStorage.ts';
import type { SavedAccount, SavedAccountInput } from './savedAccount.ts';

/** A role that the user works with through IAM Identity Center. The sign-in itself stays in the main process. */
export interface SsoProfile {
  id: string;
  name: string;
  startUrl: string;
  ssoRegion: string;
  accountId: string;
  accountName?: string | undefined;
  roleName: string;
  defaultRegion: string;
  /** All in milliseconds. */
  expiresAt: number;
  createdAt: number;
  lastUsed: number;
}

/** What a profile is saved or changed with. */
export type SsoProfileInput = Omit<SsoProfile, 'id' | 'createdAt' | 'lastUsed'>;

interface SsoProfilesState {
  profiles: SsoProfile[];
  activeProfileId: string | null;
  /** Adds the profile, makes it the active one and answers its id. */
  addProfile(profile: SsoProfileInput): string;
  updateProfile(id: string, changes: Partial<SsoProfileInput>): void;
  removeProfile(id: string): void;
  setActiveProfile(id: string): void;
  markProfileUsed(id: string): void;
  getAllProfiles(): SsoProfile[];
  clearAllProfiles(): void;
}

/** The profiles of IAM Identity Center. */
export const ssoProfilesStore = createStore<SsoProfilesState>()(
  persist(
    (set, get) => {
      const change = (id: string, changes: Partial<SsoProfile>) =>
        set(({ profiles }) => ({
          profiles: profiles.map((profile) => (profile.id === id ? { ...profile, ...changes } : profile)),
        }));
      return {
        profiles: [],
        activeProfileId: null,
        addProfile(profile) {
          const now = Date.now();
          const id = `sso-${now}-${Math.random().toString(36).slice(2, 11)}`;
          const added = { ...profile, id, createdAt: now, lastUsed: now };
          set({ profiles: [...get().profiles, added], activeProfileId: id });
          return id;
        },
        updateProfile: change,
        removeProfile: (id) =>
          set(({ profiles, activeProfileId }) => ({
            profiles: profiles.filter((profile) => profile.id !== id),
            activeProfileId: activeProfileId === id ? null : activeProfileId,
          })),
        setActiveProfile(id) {
          if (!get().profiles.some((profile) => profile.id === id)) return;
          get().markProfileUsed(id);
          set({ activeProfileId: id });
        },
        markProfileUsed: (id) => change(id, { lastUsed: Date.now() }),
        getAllProfiles: () => get().profiles,
        clearAllProfiles: () => set({ profiles: [], activeProfileId: null }),
      };
    },
    { name: 'sso-profiles', storage: deviceStorage() },
  ),
);

/** Whether a profile and a saved account are the same role of the same portal. */
export function isSameSsoIdentity(
  profile: Pick<SsoProfile, 'startUrl' | 'ssoRegion' | 'accountId' | 'roleName'>,
  account: SavedAccountInput,
): boolean {
  return (
    account.authMethod === 'sso' &&
    account.ssoStartUrl === profile.startUrl &&
    account.ssoRegion === profile.ssoRegion &&
    account.ssoAccountId === profile.accountId &&
    account.ssoRoleName === profile.roleName
  );
}

/** Makes the profile of an SSO account the active one; no other profile stays active beside it. */
export function showSsoProfileOf(account: SavedAccount): void {
  if (account.authMethod !== 'sso') return;
  const { profiles, setActiveProfile } = ssoProfilesStore.getState();
  const profile = profiles.find((one) => isSameSsoIdentity(one, account));
  if (profile) setActiveProfile(profile.id);
  else ssoProfilesStore.setState({ activeProfileId: null });
}

/** The profile as a saved account, whether or not there is one. */
export function accountOfSsoProfile(profile: SsoProfile): SavedAccount {
  const createdAt = new Date(profile.createdAt).toISOString();
  return { ...accountInputOf(profile), id: profile.id, createdAt };
}

/** What the account of the profile is saved with. */
export function accountInputOf(profile: SsoProfileInput): SavedAccountInput {
  return {
    label: profile.name,
    profileName: profile.name,
    authMethod: 'sso',
    region: profile.defaultRegion,
    ssoStartUrl: profile.startUrl,
    ssoRegion: profile.ssoRegion,
    ssoAccountId: profile.accountId,
    ssoRoleName: profile.roleName,
    expiresAt: profile.expiresAt,
  };
}
