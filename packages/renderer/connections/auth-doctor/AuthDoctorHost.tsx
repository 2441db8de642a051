import { lazy, Suspense, useEffect, useState } from 'react';
import { freshToken, subscribeWindowEvent, type WindowEvents } from '../../window/index.ts';

const AuthDoctorDialog = lazy(async () => ({
  default: (await import('./AuthDoctorDialog.tsx')).AuthDoctorDialog,
}));

interface Opening {
  token: number;
  /** The dialog stays while it fades. */
  open: boolean;
  request: WindowEvents['mirelo:open-auth-doctor'];
}

/** Opens Auth Doctor when any part of the window asks for it. Mounted once. */
export function AuthDoctorHost() {
  const [opening, setOpening] = useState<Opening>();
  /** The one chosen last, to be examined again. */
  const [profile, setProfile] = useState('');
  useEffect(
    () =>
      subscribeWindowEvent('mirelo:open-auth-doctor', (request = {}) => {
        setOpening({ token: freshToken(), open: true, request });
        if (request.profileName) setProfile(request.profileName);
      }),
    [],
  );
  if (!opening) return null;
  const { token, open, request } = opening;
  return (
    <Suspense>
      <AuthDoctorDialog
        key={token}
        open={open}
        request={request}
        profile={profile}
        onProfileChange={setProfile}
        onClose={() => setOpening((current) => current && { ...current, open: false })}
      />
    </Suspense>
  );
}
