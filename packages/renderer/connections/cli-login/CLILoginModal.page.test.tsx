/*
 * Walks the AWS CLI login dialog through its steps in a real browser page, against a mocked main
 * process. The tests call startMain before rendering, because the dialog looks for the AWS CLI as
 * soon as it mounts. They then go from the check to the form and on to the browser step, and move
 * the held clock by nextPoll so that the dialog asks for the login status. Replacing a mocked
 * answer between two steps decides how the login goes on. The outcome is read from the page, the
 * mocks and the two stores, which outlive a test and are therefore reset before the next.
 */
import type { Api } from '@corvane/bridge/api.ts';
import { type ComponentProps, StrictMode, useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, holdTime } from '../../testing/index.ts';
import { ToastProvider } from '../../ui/index.ts';
import { credentialsStore } from '../stores/credentialsStore.ts';
import type { SavedAccount } from '../stores/savedAccount.ts';
import { savedAccountsStore } from '../stores/savedAccountsStore.ts';
import { CLILoginModal } from './CLILoginModal.tsx';

const url = 'https://us-east-1.signin.aws.test/v1/authorize?state=1';
/**
 * The literal type of success lets the result fit the failing branch of the API's reply types.
 */
const failure = (error: string) => ({ success: false as const, error });
const signedIn = { success: true as const, authenticated: true };
/**
 * The request itself succeeds here, so awaitBrowserLogin neither ends nor fails but asks again
 * three seconds later.
 */
const notYet = { success: true as const, authenticated: false };

/** The main process, whose AWS CLI waits for the user in the browser. */
function startMain(arn = 'arn:aws:iam::123456789012:user/ada') {
  // Returned to the test, so that it can change one answer in the middle of a login. By default
  // the status stays at not signed in, which keeps a login waiting until the test decides
  // otherwise.
  const answers = {
    checkCLIVersion: vi.fn<Api['checkCLIVersion']>(async () => ({ success: true, version: '2.32.6' })),
    startCLILogin: vi.fn<Api['startCLILogin']>(async () => ({ success: true, url })),
    checkCLILoginStatus: vi.fn<Api['checkCLILoginStatus']>(async () => notYet),
    getCLICredentials: vi.fn<Api['getCLICredentials']>(async ({ region, profileName = '' }) => ({
      success: true,
      session: { credentialType: 'cli', region, profileName },
      buckets: ['photos'],
      accountId: '123456789012',
      userId: 'ada',
      arn,
      expiresAt: 5,
    })),
    openExternalLink: vi.fn<Api['openExternalLink']>(async () => ({ success: true })),
  };
  answerApi(answers);
  return answers;
}

/** A window with the dialog and a button that opens it again. */
function Window(props: Pick<ComponentProps<typeof CLILoginModal>, 'account' | 'onProfileCreated'>) {
  // Open from the first render. The setter also serves as onOpenChange, so the dialog can close
  // itself after a success.
  const [open, setOpen] = useState(true);
  return (
    <StrictMode>
      <ToastProvider>
        <button type="button" onClick={() => setOpen(true)}>
          Open
        </button>
        <CLILoginModal {...props} open={open} onOpenChange={setOpen} />
      </ToastProvider>
    </StrictMode>
  );
}

/**
 * The dialog takes its name from the title of the current step, so waiting for a name is waiting
 * for that step.
 */
const dialog = (name?: string) => page.getByRole('dialog', name === undefined ? {} : { name });
/**
 * Without the exact match, "Open" would also find "Open Authorization Page".
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const alert = page.getByRole('alert');
/**
 * Just the pause that awaitBrowserLogin makes before each request. The async variant also lets
 * promises settle, so the reply is handled as well.
 */
const nextPoll = () => vi.advanceTimersByTimeAsync(3000);
/**
 * Has no cliProfileName unless a test gives one, so a renewal has to derive the name from the id.
 */
const account = (more: Partial<SavedAccount> = {}): SavedAccount => ({
  id: 'a1',
  label: 'Work',
  authMethod: 'cli',
  region: 'eu-west-1',
  createdAt: '',
  ...more,
});

/** Goes on to where the user signs in in the browser. */
async function startLogin(name = 'Work') {
  await button('Continue').click();
  await page.getByLabelText('Profile name').fill(name);
  await userEvent.keyboard('{Enter}');
  // This button needs the URL from startCLILogin. Once it is visible, the first pause before a
  // status request is running and nextPoll can move past it.
  await expect.element(button('Open Authorization Page')).toBeVisible();
}

beforeEach(() => {
  holdTime();
  // A status request that throws is logged by the polling loop, which would clutter the output of
  // a passing test.
  for (const method of ['warn', 'error'] as const) vi.spyOn(console, method).mockImplementation(() => {});
  savedAccountsStore.setState({ accounts: [], activeAccountId: null });
  credentialsStore.getState().resetCredentials();
  // Vitest runs the function that beforeEach returns after the test, which takes the console spies
  // away again.
  return () => vi.restoreAllMocks();
});

test('leads from the AWS CLI to the session, by keyboard alone', async () => {
  const main = startMain();
  // Set before rendering and not just for one call, since StrictMode can run the check on mount
  // twice and the first run would use up a single answer.
  main.checkCLIVersion.mockResolvedValue(failure('AWS CLI could not be found.'));
  const onProfileCreated = vi.fn();
  await render(<Window onProfileCreated={onProfileCreated} />);
  // The title and the text of the notice are separate elements, so their contents join without a
  // space.
  await expect.element(alert).toHaveTextContent('AWS CLI needs attentionAWS CLI could not be found.');
  await expectAccessible();
  main.checkCLIVersion.mockResolvedValue({ success: true, version: '2.32.6' });
  await expect.element(button('Check Version')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(button('Continue')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByLabelText('Profile name')).toHaveFocus();
  // The spaces are there to be trimmed: the AWS CLI profile and the account are expected to be
  // called "Work".
  await userEvent.keyboard(' Work {Enter}');
  await expect.element(button('Open Authorization Page')).toHaveFocus();
  await expectAccessible();
  await userEvent.keyboard('{Enter}');
  expect(main.openExternalLink).toHaveBeenCalledExactlyOnceWith(url);

  // Three polls, three outcomes: "No credentials" counts as passing, a thrown error is logged and
  // ignored, and the third answer ends the wait.
  main.checkCLILoginStatus
    .mockResolvedValueOnce(failure('No credentials found') as never)
    .mockRejectedValueOnce(new Error('Busy'))
    .mockResolvedValue(signedIn);
  for (let polls = 0; polls < 3; polls++) await nextPoll();
  await expect.element(dialog('Login Complete')).toBeVisible();
  // No Region was typed, so it is the form's default for a new sign-in.
  const target = { region: 'us-east-1', profileName: 'Work' };
  expect(main.startCLILogin).toHaveBeenCalledExactlyOnceWith(target);
  expect(main.getCLICredentials).toHaveBeenCalledExactlyOnceWith(target);
  const saved = savedAccountsStore.getState().getActiveAccount();
  expect(saved).toMatchObject({ label: 'Work', cliProfileName: 'Work', profileName: 'Work', expiresAt: 5 });
  expect(onProfileCreated).toHaveBeenCalledExactlyOnceWith(saved?.id);
  expect(credentialsStore.getState()).toMatchObject({
    accessKeyId: 'CLI_MANAGED_123456789012',
    profileName: 'Work',
    buckets: ['photos'],
  });

  // After an ordinary success the dialog stays for two seconds and then closes itself.
  await vi.advanceTimersByTimeAsync(2000);
  await expect.element(dialog()).not.toBeInTheDocument();
  await button('Open').click();
  // A reopened dialog begins at the check again. The name has to be a new one, as "Work" is now
  // taken by the saved account.
  await startLogin('Play');
});

test('renews an account in its own files, and keeps its name', async () => {
  const main = startMain();
  // Holds back the reply of startCLILogin, to look at the browser step while it has no URL yet.
  const start = Promise.withResolvers<{ success: true; url: string }>();
  main.startCLILogin.mockReturnValueOnce(start.promise);
  savedAccountsStore.setState({ accounts: [account()] });
  await render(<Window account={account()} />);
  await button('Continue').click();
  await expect.element(page.getByLabelText('Profile name')).toHaveAttribute('readonly');
  // The name cannot be edited in a renewal, so the focus goes to the submit button instead of the
  // field.
  await expect.element(button('Start Browser Login')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  // Until the AWS CLI runs, the keys of the last login would be taken for those of this one.
  await expect.element(button('Check Status Manually')).toBeDisabled();
  start.resolve({ success: true, url });
  await expect.element(button('Open Authorization Page')).toBeVisible();
  main.checkCLILoginStatus.mockResolvedValue(signedIn);
  await nextPoll();
  await expect.element(dialog('Login Complete')).toBeVisible();
  // The account had no cliProfileName, so logIn made "legacy-a1" from its id. The id is unchanged
  // too: the account was updated, not added a second time.
  expect(savedAccountsStore.getState()).toMatchObject({
    accounts: [{ id: 'a1', label: 'Work', region: 'eu-west-1', cliProfileName: 'legacy-a1', expiresAt: 5 }],
    activeAccountId: 'a1',
  });
});

test('refuses the name of another login', async () => {
  const main = startMain();
  savedAccountsStore.setState({ accounts: [account({ cliProfileName: 'Work' })] });
  await render(<Window />);
  await button('Continue').click();
  // Compared after trimming, so the trailing space does not make it a different name.
  await page.getByLabelText('Profile name').fill('Work ');
  await userEvent.keyboard('{Enter}');
  await expect.element(alert).toHaveTextContent('Profile already exists');
  expect(main.startCLILogin).not.toHaveBeenCalled();
});

test('begins one session, however often it hears that the user has signed in', async () => {
  const main = startMain();
  await render(<Window />);
  await startLogin();
  await button('Check Status Manually').click();
  await expect.element(page.getByText('Please complete the browser login first')).toBeVisible();

  // One pending promise answers the poll and both clicks, so three callers learn of the sign-in
  // together.
  const { promise, resolve } = Promise.withResolvers<typeof signedIn>();
  main.checkCLILoginStatus.mockReturnValue(promise);
  await nextPoll();
  await button('Check Status Manually').click();
  await button('Check Status Manually').click();
  // One click before the promise was set, one poll, and two clicks after it.
  expect(main.checkCLILoginStatus).toHaveBeenCalledTimes(4);
  resolve(signedIn);
  await expect.element(dialog('Login Complete')).toBeVisible();
  // The first caller to go on starts a new attempt in beginSession. The others then find their
  // signal aborted and stop.
  expect(main.getCLICredentials).toHaveBeenCalledOnce();
});

test('a login that comes to nothing says why, and can be begun again', async () => {
  const main = startMain();
  await render(<Window />);
  main.startCLILogin.mockResolvedValueOnce(failure('A login is already in progress.'));
  await button('Continue').click();
  await page.getByLabelText('Profile name').fill('Work');
  // Expects the form with the reason in it and the name still filled in, then starts the next
  // login, so every failure below begins from a waiting browser step.
  const tryAgain = async (text: string) => {
    await expect.element(dialog('Select Region')).toHaveTextContent(text);
    await expect.element(page.getByLabelText('Profile name')).toHaveValue('Work');
    await button('Start Browser Login').click();
    await expect.element(button('Open Authorization Page')).toBeVisible();
  };
  await userEvent.keyboard('{Enter}');
  await tryAgain('A login is already in progress.');

  // Not among the passing failures, so a single such answer ends the login.
  main.checkCLILoginStatus.mockResolvedValueOnce(failure('access_denied') as never);
  await nextPoll();
  await tryAgain('access_denied');

  // The limit is 310 seconds, but it is tested only before a pause. After 103 polls, at 309
  // seconds, one more pause begins, and the loop ends at 312.
  await vi.advanceTimersByTimeAsync(312_000);
  await tryAgain('Login process timed out. Please try again.');

  main.checkCLILoginStatus.mockResolvedValue(signedIn);
  // The browser login succeeds here and only fetching the credentials fails, which leads back to
  // the form as well.
  main.getCLICredentials.mockResolvedValueOnce(failure('The session has expired.'));
  await nextPoll();
  await tryAgain('The session has expired.');
  await nextPoll();
  await expect.element(dialog('Login Complete')).toBeVisible();
  expect(savedAccountsStore.getState().accounts).toHaveLength(1);
});

test('a closed dialog asks no more, but a session that has begun is shown', async () => {
  const main = startMain();
  await render(<Window />);
  await startLogin();
  const status = Promise.withResolvers<typeof signedIn>();
  main.checkCLILoginStatus.mockReturnValue(status.promise);
  // Sends the request whose answer arrives only after the dialog has been closed.
  await nextPoll();
  await userEvent.keyboard('{Escape}');
  status.resolve(signedIn);
  await nextPoll();
  expect(main.checkCLILoginStatus).toHaveBeenCalledOnce();
  expect(main.getCLICredentials).not.toHaveBeenCalled();

  await button('Open').click();
  await startLogin();
  const session = Promise.withResolvers<void>();
  // Taken before the mock is given its new implementation, which would otherwise end up calling
  // itself.
  const begin = main.getCLICredentials.getMockImplementation()!;
  main.getCLICredentials.mockImplementation((target) => session.promise.then(() => begin(target)));
  await nextPoll();
  await expect.element(page.getByText('Setting up credentials...')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  // The credentials arrive after closing. The account is saved and the toast shown all the same,
  // because beginSession does not look at the signal before keeping a session.
  session.resolve();
  await expect.element(page.getByText('Login Successful')).toBeVisible();
  expect(savedAccountsStore.getState().getActiveAccount()).toMatchObject({ label: 'Work' });
  await expect.element(dialog()).not.toBeInTheDocument();
});

test('warns of the root user until the dialog is closed', async () => {
  // Another partition than "aws", which isRootUserArn accepts as well.
  const main = startMain('arn:aws-us-gov:iam::123456789012:root');
  await render(<Window />);
  await startLogin();
  main.checkCLILoginStatus.mockResolvedValue(signedIn);
  await nextPoll();
  await expect.element(alert).toHaveTextContent("This login uses the AWS account's root user.");
  await expectAccessible();
  // Far beyond the two seconds after which an ordinary success closes the dialog.
  await vi.advanceTimersByTimeAsync(60_000);
  await expect.element(dialog('Login Complete')).toBeVisible();
});
