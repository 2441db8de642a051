import { Suspense, useEffect, useState } from 'react';
import { freshToken, subscribeWindowEvent } from '../window/index.ts';
import { useRetryAfterSignIn } from './session/useRetryAfterSignIn.ts';
import { useSessionExpiry } from './session/useSessionExpiry.ts';
import { CLILoginModal, CreateAwsProfileDialog, SSOOnboardingModal } from './signInDialogs.ts';
import type { AuthMethod, SavedAccount } from './stores/savedAccount.ts';

interface SignInRequest {
  token: number;
  method: AuthMethod;
  /** The account to renew. */
  account: SavedAccount | undefined;
  /** The dialog stays while it fades. */
  open: boolean;
}

/** Opens the sign-in dialog that any part of the window asks for. Mounted once. */
export function ProfileAuthenticateHost() {
  const [request, setRequest] = useState<SignInRequest>();
  useSessionExpiry();
  useRetryAfterSignIn();
  useEffect(
    () =>
      subscribeWindowEvent('aws-profile-authenticate', ({ method, account }) => {
        const next = {
          token: freshToken(),
          method,
          account: account as SavedAccount | undefined,
          open: true,
        };
        // While a dialog is open, only requests in the background that were refused ask to renew an account. The user
        // would lose what they have begun.
        setRequest((current) => (current?.open && account ? current : next));
      }),
    [],
  );
  if (!request) return null;

  const { token, method, account, open } = request;
  const close = () =>
    setRequest((current) => (current?.token === token ? { ...current, open: false } : current));
  const Dialog = method === 'sso' ? SSOOnboardingModal : CLILoginModal;
  return (
    <Suspense>
      {method === 'accessKey' ? (
        <CreateAwsProfileDialog key={token} open={open} onClose={close} />
      ) : (
        <Dialog key={token} open={open} onOpenChange={close} account={account} />
      )}
    </Suspense>
  );
}
