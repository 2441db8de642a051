/*
 * Drives the dialog in a browser page, with bridge calls answered by mocks while the account and
 * credential stores do their own work. Each test sets who is signed in, fills the form, submits
 * it, and then checks the calls, the stores and what the user sees. Mocks and stores live at
 * module level, so the setup before each test has to reset them.
 */
import type { NewAwsProfile } from '@corvane/bridge/connections/awsProfiles.ts';
import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, editPolicy, expectAccessible, inWindow } from '../../testing/index.ts';
import { QuestionHost } from '../../ui/index.ts';
import { subscribeWindowEvent } from '../../window/index.ts';
import { credentialsStore } from '../stores/credentialsStore.ts';
import { savedAccountsStore } from '../stores/savedAccountsStore.ts';
import { CreateAwsProfileDialog } from './CreateAwsProfileDialog.tsx';

const button = (name: string) => page.getByRole('button', { name });
const field = (label: string) => page.getByLabelText(label);

/** A window with the dialog and a button that opens it again. */
function Window({ onProfileCreated }: { onProfileCreated?: ((profile: unknown) => void) | undefined }) {
  // Starts open, so a test clicks Open only to see what a second opening still holds.
  const [open, setOpen] = useState(true);
  return (
    <>
      <button type="button" onClick={() => setOpen(true)}>
        Open
      </button>
      <CreateAwsProfileDialog
        open={open}
        onClose={() => setOpen(false)}
        {...(onProfileCreated && { onProfileCreated })}
      />
      <QuestionHost />
    </>
  );
}

/**
 * Fills the required fields and leaves the session token alone, which is why the bridge call is
 * expected to carry an empty one.
 */
async function fill(profileName: string, region = 'eu-west-1') {
  await field('Profile Name').fill(profileName);
  await field('AWS Access Key ID').fill('AKIANEW');
  await field('AWS Secret Access Key').fill('new-secret');
  await field('AWS Region').fill(region);
}

const login = vi.fn<(request: { profileName: string }) => Promise<{ success: true; buckets: string[] }>>();
const create =
  vi.fn<(profile: NewAwsProfile) => Promise<{ success: true } | { success: false; error: string }>>();

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // Resetting drops recorded calls and queued one-time answers of the test before, then restores
  // success as the default.
  login.mockReset().mockResolvedValue({ success: true, buckets: ['photos'] });
  create.mockReset().mockResolvedValue({ success: true });
  savedAccountsStore.setState({ accounts: [], activeAccountId: null });
  credentialsStore.getState().resetCredentials();
  // Only the name "default" exists already, so it alone leads to the question about replacing a
  // key; "work" is written at once.
  const profiles = [{ profileName: 'default', hasCredentials: true as const }];
  answerApi({ fetchAwsProfiles: async () => ({ success: true, profiles }) });
  // Vitest runs a function returned from this hook as cleanup after the test.
  return () => vi.restoreAllMocks();
});

test('creates a profile, and signs in with it when nobody is signed in', async () => {
  answerApi({ createAwsProfile: create, loginWithAwsProfile: login });
  const created = vi.fn();
  await render(inWindow(<Window onProfileCreated={created} />));
  // Submitting the empty form shows the validation messages, and the check further down proves
  // that nothing was written by it.
  await button('Create profile').click();
  await expect.element(page.getByText('AWS Region is required')).toBeVisible();
  await expectAccessible(page.getByRole('dialog').element());
  await expect
    .element(field('AWS Secret Access Key'))
    .toHaveAccessibleDescription(
      /saved as plain text in (~\/|%USERPROFILE%\\)\.aws[/\\]credentials, where AWS tools/,
    );
  await fill('work');
  expect(create).not.toHaveBeenCalled();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();

  expect(create).toHaveBeenCalledExactlyOnceWith({
    profileName: 'work',
    accessKey: 'AKIANEW',
    secretKey: 'new-secret',
    sessionToken: '',
    region: 'eu-west-1',
  });
  // The callback is given, yet the account is opened as well: with nobody signed in there is no
  // session to preserve.
  expect(created).toHaveBeenCalledExactlyOnceWith({ profileName: 'work', region: 'eu-west-1' });
  expect(savedAccountsStore.getState().getActiveAccount()).toMatchObject({
    label: 'work',
    profileName: 'work',
  });
  expect(credentialsStore.getState().buckets).toEqual(['photos']);

  // Opening again shows that closing has emptied the form, secret included.
  await button('Open').click();
  await expect.element(field('AWS Secret Access Key')).toHaveValue('');
});

// Each row gives a title, the callback and the active account expected at the end. Without a
// callback the session moves to "keys"; with one it stays, and the active account remains null.
test.each([
  ['opens the new account in place of the one that is signed in', undefined, 'keys'],
  ['leaves the user signed in as they are where only the profile is wanted', vi.fn(), null],
])('%s', async (_, onProfileCreated, active) => {
  answerApi({ createAwsProfile: create, loginWithAwsProfile: login });
  const account = { authMethod: 'accessKey' as const, region: 'us-east-1', createdAt: '' };
  // Both accounts name the profile "work", but only the access-key one may take the new data. It
  // keeps its id while label and region change; the sso account must stay as it was.
  savedAccountsStore.setState({
    accounts: [
      { ...account, id: 'sso', label: 'work', profileName: 'work', authMethod: 'sso' },
      { ...account, id: 'keys', label: 'Old', profileName: 'work' },
    ],
  });
  // Someone is signed in here although no saved account is active, so the new account does not
  // count as a renewal of the session.
  credentialsStore.getState().setManagedSession({ credentialType: 'sso', region: 'us-east-1' });
  await render(inWindow(<Window onProfileCreated={onProfileCreated} />));
  await fill('work');
  await button('Create profile').click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(savedAccountsStore.getState().accounts).toMatchObject([
    { id: 'sso', region: 'us-east-1' },
    { id: 'keys', label: 'work', region: 'eu-west-1' },
  ]);
  expect(savedAccountsStore.getState().activeAccountId).toBe(active);
});

test('says so when the new account is not opened, as the user keeps what is unsaved', async () => {
  answerApi({ createAwsProfile: create, loginWithAwsProfile: login });
  credentialsStore.getState().setManagedSession({ credentialType: 'sso', region: 'us-east-1' });
  // Leaves an unsaved edit, which makes the switch of accounts ask in the alert dialog below.
  editPolicy();
  await render(inWindow(<Window />));
  await fill('work');
  await button('Create profile').click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Cancel' }).click();
  await expect.element(page.getByText('You are still signed in as before.')).toBeVisible();
  // The user's refusal comes before any login request, and it counts as staying, not as a failed
  // sign-in.
  expect(login).not.toHaveBeenCalled();
});

test('asks before it replaces the access key of a profile', async () => {
  answerApi({ createAwsProfile: create, loginWithAwsProfile: login });
  await render(inWindow(<Window />));
  await fill('default');
  await button('Create profile').click();
  const question = page.getByRole('alertdialog', { name: 'Replace the access key of "default"?' });
  // Declining ends the save before anything is written but keeps the dialog and its values, so the
  // second click can submit them unchanged.
  await question.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(question).not.toBeInTheDocument();
  await expect.element(field('AWS Secret Access Key')).toHaveValue('new-secret');
  expect(create).not.toHaveBeenCalled();
  await button('Create profile').click();
  await question.getByRole('button', { name: 'Replace key' }).click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(create).toHaveBeenCalledOnce();
});

test('says why a profile was refused or does not work, and lets the user mend it', async () => {
  const refusal = 'Profile name contains invalid characters.';
  // Only the first call is refused; the second gets the default success, which lets the same test
  // reach the failing sign-in.
  create.mockResolvedValueOnce({ success: false, error: refusal });
  answerApi({
    createAwsProfile: create,
    loginWithAwsProfile: async () => ({ success: false, error: 'The key does not exist.' }),
  });
  const asked: unknown[] = [];
  const end = subscribeWindowEvent('mirelo:open-auth-doctor', (detail) => asked.push(detail));
  await render(inWindow(<Window />));
  // The leading space passes the form's schema, which only demands a non-empty name, so the
  // refusal has to come from the bridge call.
  await fill(' work');
  await button('Create profile').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent(refusal);
  // An account is kept only after the profile has been written, so a refused write leaves none.
  expect(savedAccountsStore.getState().accounts).toEqual([]);
  await button('Why? Run Auth Doctor').click();
  expect(asked).toEqual([{ errorMessage: refusal }]);
  end();

  // Now the write succeeds and the login fails. The message must tell both, since the profile
  // exists from here on.
  await button('Create profile').click();
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('is saved, but signing in with it failed: The key');
  // The values stay after the failure so that the user can correct one and submit again;
  // cancelling then clears them along with the alert.
  await expect.element(field('AWS Secret Access Key')).toHaveValue('new-secret');
  await button('Cancel').click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await button('Open').click();
  await expect.element(field('AWS Secret Access Key')).toHaveValue('');
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});
