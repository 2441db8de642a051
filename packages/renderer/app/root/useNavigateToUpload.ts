/*
 * Goes to a bucket's folder in fixed steps: sign in to the named profile unless it is active, set
 * the region, select the place, then open the browser. Each step waits for the one before, and the
 * answer is true only when the last has succeeded. Errors thrown on the way become a toast and
 * false.
 */
import { messageOf } from '../../answers/messageOf.ts';
import {
  credentialsStore,
  regionStore,
  savedAccountsStore,
  switchToSavedAccount,
} from '../../connections/index.ts';
import type { NavigateToUpload } from '../../transfers/index.ts';
import { useToast } from '../../ui/index.ts';
import { navigateWorkspace, selectBucketLocation } from './navigation.ts';

/** Shows where an upload goes, on the connection that it was started on. */
export function useNavigateToUpload(): NavigateToUpload {
  const { push } = useToast();
  const fail = (title: string, message: string) => {
    push({ variant: 'error', title, message });
    return false;
  };

  /** Answers whether the profile is signed in now; if not, the user knows why. */
  const switchTo = async (profile: string) => {
    // A name may match either the label or the profile name; the first account that matches is
    // taken.
    const account = savedAccountsStore
      .getState()
      .accounts.find(({ label, profileName }) => label === profile || profileName === profile);
    if (!account)
      return fail(
        'Profile Not Found',
        `Profile "${profile}" not found in AWS config. Please switch manually.`,
      );
    const result = await switchToSavedAccount(account);
    // Staying with the present account gets no toast here, unlike a sign-in that failed.
    if (result.success || result.hasStayed) return result.success;
    const title = account.authMethod === 'sso' ? 'SSO Profile Switch Failed' : 'Profile Switch Failed';
    return fail(title, result.error || 'Could not switch to the target profile.');
  };

  return async (bucketName, profileName, region, prefix) => {
    try {
      const isSignedIn = credentialsStore.getState().profileName === profileName;
      if (!isSignedIn && !(await switchTo(profileName))) return false;
      // Not before the sign-in: when that fails, the region of the present connection stays as it
      // was.
      regionStore.getState().setRegion(region);
      return (await selectBucketLocation(bucketName, prefix)) && (await navigateWorkspace('browse'));
    } catch (error) {
      console.error('[App] Could not go to an upload:', messageOf(error, ''));
      return fail('Navigation Failed', `Could not switch to ${profileName}. Please switch manually.`);
    }
  };
}
