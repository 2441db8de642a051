/*
 * Asks the main process for the state of the session at once, every 15 seconds and whenever the
 * window gains the focus, and copies the expiry it reports into the stores. The polling belongs to
 * one active account: when that changes, the effect cleans up and begins anew. The expiry goes to
 * the saved account first, then to the SSO profile of the same identity.
 */
import type { AwsSessionStatus } from '@corvane/bridge/sign-in/identityCenter.ts';
import { useEffect } from 'react';
import { useStore } from 'zustand';
import { savedAccountsStore } from '../stores/savedAccountsStore.ts';
import { isSameSsoIdentity, ssoProfilesStore } from '../stores/ssoProfilesStore.ts';

/** Keeps in the active account when its SSO or CLI session ends, as the main process renews it by itself. */
export function useSessionExpiry(): void {
  const activeAccountId = useStore(savedAccountsStore, (state) => state.activeAccountId);
  useEffect(() => {
    if (!activeAccountId) return;
    let isOver = false;
    let isRunning = false;
    const refresh = async () => {
      // The focus may return while a timed request still waits; a second one is then skipped.
      if (isRunning) return;
      isRunning = true;
      try {
        const { session } = await api.getAwsSessionStatus();
        if (session && !isOver) keepExpiry(session);
      } catch {
        // Asked again soon.
      } finally {
        isRunning = false;
      }
    };
    void refresh();
    const timer = setInterval(refresh, 15_000);
    window.addEventListener('focus', refresh);
    return () => {
      isOver = true;
      clearInterval(timer);
      window.removeEventListener('focus', refresh);
    };
  }, [activeAccountId]);
}

function keepExpiry({ authMethod, profileName, expiresAt }: AwsSessionStatus): void {
  const { getActiveAccount, updateAccount } = savedAccountsStore.getState();
  const account = getActiveAccount();
  // The answer may tell of another session than the account that is active by now.
  if (!account || account.authMethod !== authMethod || account.profileName !== profileName) return;
  if (account.expiresAt !== expiresAt) updateAccount(account.id, { expiresAt });

  const { profiles, updateProfile } = ssoProfilesStore.getState();
  const profile = profiles.find((one) => isSameSsoIdentity(one, account));
  if (profile && expiresAt && profile.expiresAt !== expiresAt) updateProfile(profile.id, { expiresAt });
}
