import { useEffect, useState } from 'react';
import { freshToken, subscribeWindowEvent, tellNotHereYet } from '../app/index.ts';
import { CreateAwsProfileDialog } from './aws-profiles/CreateAwsProfileDialog.tsx';
import { useSessionExpiry } from './session/useSessionExpiry.ts';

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
  return (
    <CreateAwsProfileDialog
      key={newProfile.request}
      open={newProfile.open}
      onClose={() => setNewProfile((current) => ({ ...current, open: false }))}
    />
  );
}
