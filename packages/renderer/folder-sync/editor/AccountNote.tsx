import { useRead } from '../../requests/index.ts';

/** What the user's account gets to know of a profile, for those who are signed in to it. */
export function AccountNote() {
  const reading = useRead({
    key: ['accountStatus'],
    request: () => api.getAccountAuthStatus(),
    isGlobal: true,
  });
  if (!reading.isSuccess || !reading.data.authenticated) return null;
  return (
    <p className="text-muted text-xs">
      When signed in, creating or updating this profile sends its folder path, bucket name, prefix, device
      information, sync settings, and status to your Ondrith account so you can view sync profiles across
      devices. File contents and AWS secret keys are not included in that profile record. Deleting the profile
      while connected also requests deletion of its account record.
    </p>
  );
}
