import { useEffect } from 'react';
import { answerOf } from '../../answers/answerOf.ts';
import { messageOf } from '../../answers/messageOf.ts';
import {
  connectionKey,
  credentialsStore,
  hasExpired,
  regionStore,
  type SavedAccount,
  savedAccountsStore,
  switchToSavedAccount,
  untilSessionSettles,
} from '../../connections/index.ts';
import { openUnlisted } from '../../objects/index.ts';
import { useToast } from '../../ui/index.ts';
import { type DeepLink, parseDeepLink } from '../../window/index.ts';
import { mayMoveTo, moveTo, navigateWorkspace } from './navigation.ts';
import { untilSignedIn } from './useAutoSignIn.ts';

/** In milliseconds: the user comes from another program. */
const reasonShownFor = 10_000;

/** Follows the links that the program is opened with. */
export function useDeepLinks(): void {
  const { push } = useToast();
  useEffect(() => api.onMireloDeepLink((link) => void handleDeepLink(link, push)), [push]);
}

let linksSoFar = 0;

/** Opens the place that a link leads to and says so, or why not. A link that another one has overtaken does neither. */
async function handleDeepLink(text: string, push: ReturnType<typeof useToast>['push']): Promise<void> {
  linksSoFar += 1;
  const turn = linksSoFar;
  const expectLatest = () => {
    if (turn !== linksSoFar) throw new Error('Another link has come.');
  };
  try {
    const message = await open(parseDeepLink(text), expectLatest);
    push({ variant: 'success', title: 'Deep link opened', message });
  } catch (error) {
    if (turn !== linksSoFar) return;
    const message = messageOf(error, 'The Corvane link is invalid.');
    push({ variant: 'error', title: 'Deep link not opened', message, duration: reasonShownFor });
  }
}

/** Answers what is open now. A place that cannot be read leaves the user where they are, with the same account. */
async function open(link: DeepLink, expectLatest: () => void): Promise<string> {
  const { bucket, profile, region } = link;
  // Who types a folder may leave out its end.
  const prefix = link.prefix.replace(/[^/]$/, '$&/');
  await untilSignedIn();
  expectLatest();

  const connection = connectionKey();
  const account = findOtherAccount(profile);
  const signIn = async () => {
    if (account) await answerOf(switchToSavedAccount(account), `Could not switch to profile “${profile}”`);
  };
  // Nothing can be read before the user has signed in again, which this asks for.
  if (account && hasExpired(account)) await signIn();
  if (bucket)
    await answerOf(
      api.checkMireloLinkTarget({ bucket, prefix, region, accountId: account?.id }),
      'The linked bucket is unavailable or cannot be listed.',
    );
  // A switch that runs leads elsewhere.
  await untilSessionSettles();
  expectLatest();
  if (connectionKey() !== connection)
    throw new Error(
      'The active profile changed during the access check. Open the link again to check its intended profile.',
    );

  await signIn();
  if (bucket && !(await mayMoveTo(bucket, prefix))) throw new Error('Your unsaved changes were kept.');
  expectLatest();
  if (region) regionStore.getState().setRegion(region);
  if (!bucket) return `Profile “${profile}” is active.`;
  openUnlisted(bucket);
  moveTo(bucket, prefix);
  await navigateWorkspace('browse');
  return `s3://${bucket}/${prefix}`;
}

/** The saved account that a link names, unless that is signed in. */
function findOtherAccount(profile: string): SavedAccount | undefined {
  if (!profile || profile === credentialsStore.getState().profileName) return undefined;
  const { accounts, activeAccountId } = savedAccountsStore.getState();
  const account = accounts.find(({ label, profileName }) => label === profile || profileName === profile);
  if (!account)
    throw new Error(`Profile “${profile}” is not available in Saved Accounts. The link was not opened.`);
  return account.id === activeAccountId ? undefined : account;
}
