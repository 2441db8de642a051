/*
 * Runs the sign-in dialog in a real browser page against a main process made of mocks, with the
 * real stores behind it. Each test renders the dialog, moves the held time on by one poll after
 * another, and changes single answers of the mocks to steer the sign-in to success, failure or a
 * late reply. The stores are shared by the tests, so they are emptied before each. The checks
 * cover what the user sees and where the focus is, as well as what reaches the main process and
 * the stores.
 */
import type { Api } from '@corvane/bridge/api.ts';
import { type ComponentProps, StrictMode, useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, holdTime } from '../../testing/index.ts';
import { ToastProvider } from '../../ui/index.ts';
import { credentialsStore } from '../stores/credentialsStore.ts';
import { savedAccountsStore } from '../stores/savedAccountsStore.ts';
import { accountOfSsoProfile, ssoProfilesStore } from '../stores/ssoProfilesStore.ts';
import { SSOOnboardingModal } from './SSOOnboardingModal.tsx';

const portal = { startUrl: 'https://work.awsapps.test/start', region: 'eu-west-1' };
const expiresAt = Date.now() + 3_600_000;
/**
 * The literal false keeps the type narrow enough to stand for the failed half of each answer.
 */
const failure = (error: string) => ({ success: false as const, error });

/** The main process, with a portal whose accounts have these roles. Each start has a device code of its own. */
function startMain(accounts: Record<string, string[]> = { '111111111111': ['Admin'] }) {
  // Counts up with each start, so a test can tell by "device-2" that a second sign-in is polled
  // with its own code.
  let starts = 0;
  const verificationUri = `${portal.startUrl}/#/device`;
  // Polls answer "pending" until a test says otherwise, so each test decides when the user
  // confirms.
  const answers = {
    startSSOAuth: vi.fn<Api['startSSOAuth']>(async () => ({
      success: true,
      deviceCode: `device-${++starts}`,
      userCode: 'ABCD-EFGH',
      verificationUri,
      verificationUriComplete: `${verificationUri}?user_code=ABCD-EFGH`,
      expiresIn: 600,
      interval: 1,
    })),
    pollSSOToken: vi.fn<Api['pollSSOToken']>(async () => failure('AUTHORIZATION_PENDING')),
    cancelSSOAuth: vi.fn<Api['cancelSSOAuth']>(async () => ({ success: true })),
    listSSOAccounts: vi.fn<Api['listSSOAccounts']>(async () => ({
      success: true,
      accounts: Object.keys(accounts).map((accountId) => ({ accountId, accountName: `No. ${accountId[0]}` })),
    })),
    listSSORoles: vi.fn<Api['listSSORoles']>(async ({ accountId }) => ({
      success: true,
      roles: accounts[accountId]!.map((roleName) => ({ roleName, accountId })),
    })),
    resolveSSOCredentials: vi.fn<Api['resolveSSOCredentials']>(async ({ region, profileName = '' }) => ({
      success: true,
      session: { credentialType: 'sso', region, profileName },
      buckets: ['photos'],
      expiresAt,
    })),
    openExternalLink: vi.fn<Api['openExternalLink']>(async () => ({ success: true })),
  };
  // The same mocks are installed and returned, so a test can still change an answer after
  // rendering.
  answerApi(answers);
  return answers;
}

const confirmed = { success: true as const, tokenData: { ...portal, expiresAt } };

type WindowProps = Pick<ComponentProps<typeof SSOOnboardingModal>, 'account' | 'onProfileCreated'>;

/** A window with the dialog and a button that opens it again. */
function Window(props: WindowProps) {
  // It starts open, and only the button opens it again. StrictMode runs effects an extra time on
  // mount in development, which the sign-in has to withstand.
  const [open, setOpen] = useState(true);
  return (
    <StrictMode>
      <ToastProvider>
        <button type="button" onClick={() => setOpen(true)}>
          Open
        </button>
        <SSOOnboardingModal {...props} open={open} onOpenChange={setOpen} />
      </ToastProvider>
    </StrictMode>
  );
}

/**
 * Without a name it matches whichever dialog is open.
 */
const dialog = (name?: string) => page.getByRole('dialog', name === undefined ? {} : { name });
/**
 * Exact, as "Open" would otherwise match "Open Authorization Page" too.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * The items of a single-choice toggle group have the role of radio buttons.
 */
const choice = (name: string) => page.getByRole('radio', { name });
/**
 * A locator looks for its element only when used, so it can be made before anything is rendered.
 */
const startUrl = page.getByLabelText('AWS Identity Center Start URL');
/**
 * Five seconds is the pause in awaitConfirmation, which does not use the interval of 1 that the
 * start answers.
 */
const nextPoll = () => vi.advanceTimersByTimeAsync(5000);

/** Goes on to where the user confirms in the browser. */
async function startSignIn() {
  // Only the URL is filled in. Enter can submit because the Region already has a value; without
  // one the button would be disabled.
  await startUrl.fill(portal.startUrl);
  await userEvent.keyboard('{Enter}');
  await expect.element(dialog('Authorize Your Device')).toBeVisible();
}

beforeEach(() => {
  // Must come before the rendering, so that the pauses of the dialog run on the time the tests
  // move on.
  holdTime();
  for (const method of ['warn', 'error'] as const) vi.spyOn(console, method).mockImplementation(() => {});
  savedAccountsStore.setState({ accounts: [], activeAccountId: null });
  ssoProfilesStore.getState().clearAllProfiles();
  credentialsStore.getState().resetCredentials();
  // Vitest runs the returned function after each test, which gives the console its own methods
  // back.
  return () => vi.restoreAllMocks();
});

test('leads from the portal to the session, by keyboard alone', async () => {
  // Two accounts, and two roles in the second, so that neither choice is made without the user.
  const main = startMain({ '111111111111': ['Admin'], '222222222222': ['Admin', 'Reader'] });
  const onProfileCreated = vi.fn();
  await render(<Window onProfileCreated={onProfileCreated} />);
  await expectAccessible();
  // The leading space must be trimmed away, as the start is expected with the bare URL. The first
  // field already has the focus.
  await userEvent.keyboard(` ${portal.startUrl}{Tab}`);
  await userEvent.keyboard(`${portal.region}{Enter}`);

  await expect.element(button('Open Authorization Page')).toHaveFocus();
  expect(main.startSSOAuth).toHaveBeenCalledExactlyOnceWith(portal);
  await userEvent.keyboard('{Enter}');
  // Of the two addresses the one with the code in it is opened, so the user need not type it.
  expect(main.openExternalLink).toHaveBeenCalledExactlyOnceWith(
    `${portal.startUrl}/#/device?user_code=ABCD-EFGH`,
  );
  await expectAccessible();
  // The first poll is told to slow down, which counts as undecided, and the second is confirmed.
  // That is why the time moves on twice.
  main.pollSSOToken.mockResolvedValueOnce(failure('SLOW_DOWN')).mockResolvedValue(confirmed);
  await nextPoll();
  await nextPoll();

  // The list takes the focus when it appears, so the arrow keys work without a Tab.
  await expect.element(choice('No. 1')).toHaveFocus();
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(choice('No. 2')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(choice('Admin')).toHaveFocus();
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(choice('Reader')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByLabelText('Profile Name')).toHaveFocus();
  await expectAccessible();
  await userEvent.keyboard('Reports{Enter}');
  await expect.element(page.getByText('Successfully created profile "Reports"')).toBeVisible();

  const role = { accountId: '222222222222', roleName: 'Reader', startUrl: portal.startUrl };
  const profile = {
    ...role,
    name: 'Reports',
    ssoRegion: portal.region,
    defaultRegion: 'us-east-1',
    expiresAt,
  };
  // The callback gets no name of the AWS account, whereas the stored profile below has "No. 2".
  expect(onProfileCreated).toHaveBeenCalledExactlyOnceWith(profile);
  const { profiles, activeProfileId } = ssoProfilesStore.getState();
  expect(profiles).toMatchObject([{ ...profile, accountName: 'No. 2', id: activeProfileId }]);
  expect(savedAccountsStore.getState().getActiveAccount()).toMatchObject({
    label: 'Reports',
    ssoRoleName: 'Reader',
    expiresAt,
  });
  expect(credentialsStore.getState()).toMatchObject({ accessKeyId: 'SSO_MANAGED', buckets: ['photos'] });

  await expect.element(dialog('Setup Complete')).toBeVisible();
  // The dialog closes by itself after its last step, but only once the held time has moved on.
  await vi.advanceTimersByTimeAsync(2000);
  await expect.element(dialog()).not.toBeInTheDocument();
  // Closing after success must not cancel a sign-in that is already complete.
  expect(main.cancelSSOAuth).not.toHaveBeenCalled();
  await button('Open').click();
  // Opened again, the dialog starts from an empty form and not from the last sign-in.
  await expect.element(startUrl).toHaveValue('');
});

test('renews an account, which keeps its id and its names', async () => {
  const main = startMain();
  const profile = { ...portal, ssoRegion: portal.region, accountId: '111111111111', roleName: 'Admin' };
  // An expiry of 1 is long past, so a renewed one cannot be mistaken for it.
  ssoProfilesStore.getState().addProfile({
    ...profile,
    name: 'Work',
    accountName: 'Main account',
    defaultRegion: 'eu-west-1',
    expiresAt: 1,
  });
  const [saved] = ssoProfilesStore.getState().profiles;
  // The label differs from the name of the profile, so the checks below can tell which of the two
  // goes where.
  const account = { ...accountOfSsoProfile(saved!), id: 'work', label: 'Office' };
  savedAccountsStore.setState({ accounts: [account], activeAccountId: null });
  await render(<Window account={account} />);
  await expect.element(dialog('Reauthenticate Office')).toBeVisible();
  // The portal belongs to the account to renew, so it cannot be edited, and the button has the
  // focus instead.
  await expect.element(startUrl).toHaveAttribute('readonly');
  await userEvent.keyboard('{Enter}');
  await expect.element(button('Open Authorization Page')).toBeVisible();
  main.pollSSOToken.mockResolvedValue(confirmed);
  await nextPoll();
  await expect.element(button('Reauthenticate profile')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(dialog('Setup Complete')).toBeVisible();

  // The account and role are known already, so there is nothing to list or choose.
  expect(main.listSSOAccounts).not.toHaveBeenCalled();
  // The id, label and sign-in name stay; only the expiry is new, and the account becomes the
  // active one.
  expect(savedAccountsStore.getState()).toMatchObject({
    accounts: [{ id: 'work', label: 'Office', profileName: 'Work', region: 'eu-west-1', expiresAt }],
    activeAccountId: 'work',
  });
  // The profile takes the label as its name. Its account name survives because keepSsoSignIn falls
  // back to the known one when a renewal brings none.
  expect(ssoProfilesStore.getState().profiles).toMatchObject([
    { name: 'Office', accountName: 'Main account', expiresAt },
  ]);
  // What was begun under the first name goes on.
  expect(main.resolveSSOCredentials).toHaveBeenCalledWith(expect.objectContaining({ profileName: 'Work' }));
});

// The two codes are put into words for the user, while the third message is shown as it came.
test.each([
  ['EXPIRED_TOKEN', 'The authorization code has expired. Please try again.'],
  ['SUPERSEDED', 'Another sign-in has taken the place of this one.'],
  ['You may not use this portal.', 'You may not use this portal.'],
])('a sign-in that ends with %s can be begun again', async (error, text) => {
  const main = startMain();
  await render(<Window />);
  await startSignIn();
  main.pollSSOToken.mockResolvedValue(failure(error));
  await nextPoll();
  await expect.element(dialog('Configure AWS SSO')).toHaveTextContent(text);
  // The URL is kept after the failure, so Enter alone begins the second sign-in.
  await expect.element(startUrl).toHaveValue(portal.startUrl);
  await expect.element(startUrl).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(dialog('Authorize Your Device')).toBeVisible();
  main.pollSSOToken.mockResolvedValue(confirmed);
  await nextPoll();
  // The only account and its only role are chosen without a click, so the form for the name comes
  // at once.
  await expect.element(page.getByLabelText('Profile Name')).toBeVisible();
  expect(main.pollSSOToken).toHaveBeenLastCalledWith({ deviceCode: 'device-2' });
});

test.each(['Close', 'Back'])('"%s" cancels the sign-in, and no late answer brings it back', async (way) => {
  const main = startMain();
  await render(<Window />);
  await startSignIn();
  // Held open, so that a poll is still under way when the user leaves.
  const { promise, resolve } = Promise.withResolvers<typeof confirmed>();
  main.pollSSOToken.mockReturnValue(promise);
  await nextPoll();
  await button(way).click();
  // The confirmation arrives after the abort. awaitConfirmation looks at the signal again after
  // each reply and drops it, so no accounts are listed.
  resolve(confirmed);
  await nextPoll();
  expect(main.cancelSSOAuth).toHaveBeenCalledExactlyOnceWith({ deviceCode: 'device-1' });
  expect(main.listSSOAccounts).not.toHaveBeenCalled();
  await expect.element(dialog('Authorize Your Device')).not.toBeInTheDocument();
});

test('every step that fails says why, and can be tried again', async () => {
  const main = startMain({ '111111111111': ['Admin'], '222222222222': ['Reader'] });
  const says = (text: string) => expect.element(page.getByRole('alert').last()).toHaveTextContent(text);
  await render(<Window />);
  const { promise, resolve } = Promise.withResolvers<ReturnType<typeof failure>>();
  // Held open to keep the dialog busy while Escape is pressed.
  main.startSSOAuth.mockReturnValueOnce(promise);
  await startUrl.fill('http://portal');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('button', { name: 'Starting authorization…' })).toBeVisible();
  // What runs in the main process cannot be left.
  await userEvent.keyboard('{Escape}');
  // The dialog ignored Escape while busy, so its form is still there for the next attempt.
  resolve(failure('Invalid SSO start URL. Must be a valid https:// URL.'));
  // The title, the message and the button of the alert run together in its text content.
  await says('Authorization FailedInvalid SSO start URL. Must be a valid https:// URL.Run Auth Doctor');

  await startSignIn();
  main.pollSSOToken.mockResolvedValue(confirmed);
  // Confirmed but not listed: the step then offers "Try Again" with the focus on it, so the next
  // Enter repeats the listing alone.
  main.listSSOAccounts.mockRejectedValueOnce(new Error('No network'));
  await nextPoll();
  await says('ErrorNo network');
  await userEvent.keyboard('{Enter}');

  await expect.element(choice('No. 1')).toHaveFocus();
  main.listSSORoles.mockResolvedValueOnce(failure('SSO_SESSION_EXPIRED'));
  await userEvent.keyboard('{Enter}');
  await says('Failed to Load RolesThe sign-in to the access portal has ended. Go back and sign in again.');
  const late = Promise.withResolvers<{ success: true; roles: { roleName: string; accountId: string }[] }>();
  main.listSSORoles.mockReturnValueOnce(late.promise);
  // Enter on the same account asks for its roles again, and this request takes the answer held
  // open above.
  await userEvent.keyboard('{Enter}');
  await choice('No. 2').click();
  // The only role of the second account is checked by itself.
  await expect.element(choice('Reader')).toBeChecked();
  // The roles of the first account arrive too late and must not replace those of the second, as
  // the role saved at the end proves.
  late.resolve({ success: true, roles: [{ roleName: 'Admin', accountId: '111111111111' }] });

  main.resolveSSOCredentials.mockResolvedValueOnce(failure('No access'));
  await page.getByLabelText('Profile Name').fill('Reports');
  await userEvent.keyboard('{Enter}');
  await says('Failed to Resolve CredentialsNo access');
  // Nothing is saved until the credentials have been resolved, so a failure leaves no account
  // behind.
  expect(savedAccountsStore.getState().accounts).toEqual([]);
  await button('Complete Setup').click();
  await expect.element(dialog('Setup Complete')).toBeVisible();
  expect(savedAccountsStore.getState().getActiveAccount()).toMatchObject({ ssoRoleName: 'Reader' });
});

test('a portal without accounts says so', async () => {
  // The explicit empty record replaces the default, so the listing succeeds with no accounts.
  const main = startMain({});
  await render(<Window />);
  await startSignIn();
  main.pollSSOToken.mockResolvedValue(confirmed);
  await nextPoll();
  await expect.element(dialog()).toHaveTextContent('No AWS account is assigned to you in this portal.');
});
