import { lazy, Suspense, useEffect, useState } from 'react';
import { freshToken, subscribeWindowEvent, tellNotHereYet } from '../app/index.ts';
import { useSessionExpiry } from './session/useSessionExpiry.ts';

const CreateAwsProfileDialog = lazy(async () => ({
  default: (await import('./aws-profiles/CreateAwsProfileDialog.tsx')).CreateAwsProfileDialog,
}));

/** Opens the sign-in dialog that any part of the window asks for. Mounted once. */
export function ProfileAuthenticateHost() {
  const [newProfile, setNewProfile] = useState({ request: 0, open: false });
  useSessionExpiry();
  useEffect(
    () =>
      subscribeWindowEvent('aws-profile-authenticate', ({ method }) => {
        if (method === 'sso') tellNotHereYet('Signing in through IAM Identity Center');
        else if (method === 'cli') tellNotHereYet('Signing in with the AWS CLI');
        else setNewProfile({ request: freshToken(), open: true });
      }),
    [],
  );
  if (newProfile.request === 0) return null;
  return (
    <Suspense>
      <CreateAwsProfileDialog
        key={newProfile.request}
        open={newProfile.open}
        onClose={() => setNewProfile((current) => ({ ...current, open: false }))}
      />
    </Suspense>
  );
}
