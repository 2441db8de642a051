/*
 * Tests the dialog for S3-compatible servers in a real browser page, from the window event that
 * opens it to the calls and stored accounts that a sign-in leaves behind. Before each test the
 * stores and mocks are reset and the dialog is opened, with an account of another server as the
 * active one. The tests fill in the form, connect, and compare what reached the review, the TLS
 * settings and the login. The mocks, stores and local storage are shared by the tests, so whatever
 * one changes has to be undone in beforeEach.
 */
import type { CompatibleProfile, EndpointAnalysis } from '@corvane/bridge/connections/compatibleEndpoints.ts';
import type { LoginCredentialsRequest, SignInResult } from '@corvane/bridge/connections/signIn.ts';
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { BillableOperationContext } from '../../cost/index.ts';
import { answerApi, expectAccessible } from '../../testing/index.ts';
import { sendWindowEvent, subscribeWindowEvent } from '../../window/index.ts';
import { switchToSavedAccount } from '../session/switchToSavedAccount.ts';
import { authMethodStore } from '../stores/authMethodStore.ts';
import { credentialsStore } from '../stores/credentialsStore.ts';
import { regionStore } from '../stores/regionStore.ts';
import type { SavedAccount } from '../stores/savedAccount.ts';
import { savedAccountsStore } from '../stores/savedAccountsStore.ts';
import { CompatibleConnectionHost } from './CompatibleConnectionHost.tsx';
import { providerHintsEntry, readProviderHint } from './providerHints.ts';

/**
 * Locators look for their element only when they are used, so they can be made before anything is
 * rendered.
 */
const dialog = page.getByRole('dialog', { name: 'S3-compatible connection' });
const button = (name: string) => dialog.getByRole('button', { name, exact: true });
const field = (name: string) => dialog.getByRole('textbox', { name });
const endpoint = field('S3-compatible endpoint URL');
const region = field('S3-compatible signing Region');
const keyId = field('Compatible access key ID');
const secret = dialog.getByLabelText('Compatible secret access key');
const alert = dialog.getByRole('alert');

/**
 * The key id is the one that the tests type as well, so accounts can be told apart only by their
 * endpoint.
 */
const account = {
  authMethod: 'accessKey' as const,
  region: 'us-east-1',
  createdAt: '',
  accessKeyId: 'minioadmin',
};
/**
 * Saved and active at the start of a test, which shows whether a sign-in elsewhere leaves it
 * alone.
 */
const elsewhere: SavedAccount = {
  ...account,
  id: 'elsewhere',
  label: 'Office',
  endpointUrl: 'https://s3.office.test',
};

/**
 * Asked before a request that may cost money. The answer false has to stop the sign-in before
 * anything is sent.
 */
const review = vi.fn<(request: object) => Promise<boolean>>();
const login = vi.fn<(request: LoginCredentialsRequest) => Promise<SignInResult>>();
const setTls = vi.fn();
const connected = vi.fn();

/** Knows endpoints by their host names, as the main process does. */
async function analyze(request: {
  endpointUrl?: string;
  region?: string;
  provider?: string;
}): Promise<EndpointAnalysis> {
  // URL.parse answers null for an invalid address instead of throwing, so half-typed text becomes
  // an ordinary refusal.
  const url = URL.parse(request.endpointUrl ?? '');
  if (!url) return { success: false, error: 'Endpoint must be a valid absolute URL' };
  const { provider, region = '' } = request;
  // Gives the tests an error that belongs to the Region while the endpoint is valid.
  if (region === '?') return { success: false, error: 'Signing Region may contain only letters' };
  // The label becomes the heading of the preview: the chosen provider, or else the host name. The
  // proxy reports any capability asked for as supported, so none has to be listed.
  const profile = {
    label: provider ?? url.hostname,
    confidence: provider ? 'selected' : 'detected',
    capabilities: new Proxy({}, { get: () => ({ status: 'supported' }) }),
    guidance: ['Use path style.'],
    limitations: ['No IAM.'],
    sources: [],
    checksumPolicy: {},
  } as unknown as CompatibleProfile;
  const placeholder = /[A-Z]{3,}/.exec(request.endpointUrl!)?.[0] ?? null;
  return {
    success: true,
    endpoint: { endpoint: url.origin, forcePathStyle: true },
    region,
    placeholder,
    profile,
  };
}

beforeEach(async () => {
  localStorage.clear();
  // Takes the mocks' answers away too, so the defaults have to be set after it.
  vi.resetAllMocks();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  review.mockResolvedValue(true);
  login.mockResolvedValue({ success: true, buckets: ['photos'] });
  setTls.mockResolvedValue({ success: true });
  credentialsStore.getState().resetCredentials();
  // Replaces whatever accounts the test before has saved.
  savedAccountsStore.setState({ accounts: [elsewhere], activeAccountId: 'elsewhere' });
  answerApi({
    compatibleEndpointAnalyze: analyze,
    async compatibleEndpointBuildPreset({ provider, value = '', region = 'us-east-1' }) {
      // The one value that is refused, for the case in which a preset cannot be built.
      if (value === 'nonsense') return { success: false, error: `No such ${provider} account` };
      const made = URL.parse(value)?.origin ?? `https://${value || 'fixed'}.${provider}.test`;
      return {
        success: true,
        provider,
        endpoint: made,
        region,
        forcePathStyle: true,
        label: `${provider} storage`,
      };
    },
    loginWithCredentials: login,
    networkSettingsSetEndpointTls: setTls,
    getAwsSessionStatus: async () => ({ success: true, session: null }),
  });
  await render(
    <QueryClientProvider client={new QueryClient()}>
      <BillableOperationContext value={review}>
        <CompatibleConnectionHost onConnected={connected} />
      </BillableOperationContext>
    </QueryClientProvider>,
  );
  // Sent after rendering, since the host has to be mounted to hear it.
  sendWindowEvent('mirelo:open-compatible-connection');
  await expect.element(dialog).toBeVisible();
});

/**
 * Fills in what the user has to type and leaves the Region and the label as they are.
 */
async function fill(server = 'https://s3.home.test') {
  await endpoint.fill(server);
  await keyId.fill('minioadmin');
  await secret.fill('secret');
}

test('signs in to a server with the keyboard alone, and forgets the secret', async () => {
  await expect.element(button('Cloudflare R2')).toHaveFocus();
  // End moves the focus to the last provider without choosing it; Enter chooses it.
  await userEvent.keyboard('{End}');
  await expect.element(button('RustFS')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(button('RustFS')).toHaveAttribute('aria-pressed', 'true');
  await expect.element(field('RustFS origin')).toHaveFocus();
  // Typing replaces it.
  expect(getSelection()?.toString()).toBe('http://127.0.0.1:9000');
  await field('RustFS origin').fill('https://s3.home.test');
  // The endpoint follows from the provider's own field, by way of the preset.
  await expect.element(endpoint).toHaveValue('https://s3.home.test');
  await expect.element(dialog.getByText('rustfs compatibility preview')).toBeVisible();
  await keyId.fill('minioadmin');
  // The secret is the next stop after the key id, and Enter submits from there.
  await userEvent.keyboard('{Tab}secret{Enter}');
  await expect.element(dialog).not.toBeInTheDocument();

  const server = { endpointUrl: 'https://s3.home.test', forcePathStyle: true };
  // One sign-in asks for exactly one review, which names the server.
  expect(review.mock.calls).toEqual([
    [expect.objectContaining({ operation: 's3-compatible-request', resource: 'https://s3.home.test' })],
  ]);
  // The user typed no label, so the profile name comes from the preset.
  expect(login.mock.calls).toEqual([
    [
      {
        ...server,
        accessKeyId: 'minioadmin',
        secretAccessKey: 'secret',
        regionType: 'us-east-1',
        profileName: 'rustfs storage',
      },
    ],
  ]);
  // No certificate setting was touched, so there is nothing to store for the endpoint.
  expect(setTls).not.toHaveBeenCalled();
  expect(connected).toHaveBeenCalledOnce();
  // The secret went to the main process with the login; the window's store must not keep it.
  expect(credentialsStore.getState()).toMatchObject({
    ...server,
    accessKeyId: 'minioadmin',
    secretAccessKey: '',
    profileName: 'rustfs storage',
    buckets: ['photos'],
  });
  expect([regionStore.getState().region, authMethodStore.getState().currentMethod]).toEqual([
    'us-east-1',
    'accessKey',
  ]);
  expect(readProviderHint('https://s3.home.test')).toBe('rustfs');
  // The server's account is one like any other then. That of the other server has a key of the same name.
  const kept = { ...server, accessKeyId: 'minioadmin', authMethod: 'accessKey', label: 'rustfs storage' };
  const { accounts, activeAccountId } = savedAccountsStore.getState();
  // The other account uses the same access key id but another endpoint, so it has to remain as it
  // was, with the new one after it.
  expect(accounts).toEqual([
    elsewhere,
    {
      ...kept,
      region: 'us-east-1',
      id: activeAccountId,
      createdAt: expect.anything(),
      lastUsed: expect.anything(),
    },
  ]);

  // Opened again, the dialog still knows the server and the key id. The secret is the one thing
  // left to type, so it has the focus.
  sendWindowEvent('mirelo:open-compatible-connection');
  await expect.element(secret).toHaveFocus();
  await expect.element(secret).toHaveValue('');
  await expect.element(keyId).toHaveValue('minioadmin');
});

test('a provider fills in the endpoint, and a name that the user has not chosen', async () => {
  const label = field('Connection label');
  await button('Backblaze B2').click();
  await expect.element(endpoint).toHaveValue('https://us-west-004.backblaze-b2.test');
  await expect.element(label).toHaveValue('backblaze-b2 storage');
  // Both the endpoint and the label came from the provider before, so the next provider may
  // replace them.
  await button('Tigris').click();
  await expect
    .element(dialog.getByText('Tigris uses a fixed endpoint; Corvane fills it in for you.'))
    .toBeVisible();
  await expect.element(endpoint).toHaveValue('https://fixed.tigris.test');
  await expect.element(label).toHaveValue('tigris storage');

  // What it has filled in does not stay for one that still needs an answer.
  await button('Cloudflare R2').click();
  // Cloudflare needs an account ID first. Until then the endpoint and label are empty, and only
  // the Region is known.
  for (const [one, value] of [
    [endpoint, ''],
    [label, ''],
    [region, 'auto'],
  ] as const)
    await expect.element(one).toHaveValue(value);
  // From here on the label is the user's own, and neither a new preset nor a failed one may change
  // it.
  await label.fill('Backup');
  await field('Cloudflare Account ID').fill('mine');
  await expect.element(endpoint).toHaveValue('https://mine.cloudflare-r2.test');
  // A refused answer also clears the endpoint, so that nobody connects to the one made from the
  // answer before.
  await field('Cloudflare Account ID').fill('nonsense');
  await expect.element(alert).toHaveTextContent('No such cloudflare-r2 account');
  await expect.element(endpoint).toHaveValue('');
  await expect.element(label).toHaveValue('Backup');
});

test('a provider that is chosen by mistake can be left again', async () => {
  await button('Garage').click();
  await field('s3_region from garage.toml').fill('cellar');
  await expect.element(region).toHaveValue('cellar');
  // The sections are opened first so that the accessibility check covers their contents too.
  await button('Private CA or self-signed certificate').click();
  await dialog.getByRole('checkbox', { name: 'Allow self-signed certificate (insecure)' }).click();
  await button('Feature support').click();
  await expectAccessible(dialog.element());
  // A second click on the chosen provider gives it up. Its own fields go, but the endpoint that it
  // filled in stays.
  await button('Garage').click();
  await expect.element(field('Garage S3 API origin')).not.toBeInTheDocument();
  await expect.element(endpoint).toHaveValue('http://127.0.0.1:3900');
});

test('a slow answer says nothing of an endpoint that was typed since', async () => {
  const slow = Promise.withResolvers<void>();
  const asked: (string | undefined)[] = [];
  answerApi({
    async compatibleEndpointAnalyze(request) {
      asked.push(request.endpointUrl);
      // Held back until the test allows it. "slow" is no valid URL, so a late answer that was
      // believed would replace the preview by an error and disable the button.
      if (request.endpointUrl === 'slow') await slow.promise;
      return analyze(request);
    },
  });
  await endpoint.fill('slow');
  // The request has to be under way before the next address is typed, or there would be no late
  // answer to ignore.
  await expect.poll(() => asked).toContain('slow');
  await endpoint.fill('https://s3.home.test');
  const preview = dialog.getByText('s3.home.test compatibility preview');
  await expect.element(preview).toBeVisible();
  slow.resolve();
  // Leaves three frames for a wrongly accepted answer to be drawn; looking at once could pass too
  // early.
  for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
  await expect.element(preview).toBeVisible();
  await expect.element(button('Test & connect')).toBeEnabled();

  // No absolute URL, so the button is disabled and gives the reason as its title.
  await endpoint.fill('nowhere');
  await expect.element(button('Test & connect')).toBeDisabled();
  await expect
    .element(button('Test & connect'))
    .toHaveAttribute('title', 'Endpoint must be a valid absolute URL');
  await expect.element(endpoint).toBeInvalid();
  await endpoint.fill('https://s3.home.test');
  // The error now concerns the Region, so the mark has to move there and leave the endpoint valid.
  await region.fill('?');
  await expect.element(region).toBeInvalid();
  await expect.element(endpoint).toBeValid();
});

test('says why it cannot connect, and leads on', async () => {
  const connect = button('Test & connect');
  await connect.click();
  await expect.element(alert).toHaveTextContent('Endpoint, Region, access key, and secret key are required.');
  await fill('https://ACCOUNT.example.test');
  await connect.click();
  await expect.element(alert).toHaveTextContent('Replace the ACCOUNT placeholder before connecting.');
  // Neither an empty form nor an unreplaced part of the address may get as far as the review.
  expect(review).not.toHaveBeenCalled();

  await fill();
  await expect.element(alert).not.toBeInTheDocument();
  // Declining the review is the user's own choice, so it shows no error and sends no login.
  review.mockResolvedValueOnce(false);
  await connect.click();
  await expect.element(alert).not.toBeInTheDocument();
  // Waits for the review to have been asked; otherwise the missing login would prove nothing.
  await expect.poll(() => review.mock.calls.length).toBe(1);
  expect(login).not.toHaveBeenCalled();

  login.mockResolvedValueOnce({ success: false, error: 'connect ECONNREFUSED' });
  await connect.click();
  await expect.element(alert).toHaveTextContent('connect ECONNREFUSED');
  // A failed sign-in leaves the active account and the credentials as they were.
  expect(savedAccountsStore.getState().activeAccountId).toBe('elsewhere');
  expect(credentialsStore.getState().accessKeyId).toBe('');
  const asked: unknown[] = [];
  // Subscribing answers a function that ends the subscription; both are called below so that later
  // tests are not listened to.
  const ends = (['mirelo:open-auth-doctor', 'mirelo:open-network-settings'] as const).map((name) =>
    subscribeWindowEvent(name, (detail) => asked.push(detail)),
  );
  await button('Why? Run Auth Doctor').click();
  await button('TLS & proxy settings').click();
  for (const end of ends) end();
  // Within this test the name now means the address, not the field's locator.
  const endpoint = 'https://s3.home.test';
  // The doctor receives the error along with the server, the network settings just the server.
  expect(asked).toEqual([{ errorMessage: 'connect ECONNREFUSED', endpoint }, { endpoint }]);

  await button('Cancel').click();
  await expect.element(dialog).not.toBeInTheDocument();
  // Neither the typed secret nor the old error survives closing the dialog.
  sendWindowEvent('mirelo:open-compatible-connection');
  await expect.element(secret).toHaveValue('');
  await expect.element(alert).not.toBeInTheDocument();
});

test('trusts a self-signed certificate only for the server for which the user agreed', async () => {
  const agree = dialog.getByRole('checkbox', { name: 'I understand the risk' });
  await fill();
  await button('Private CA or self-signed certificate').click();
  await dialog.getByRole('checkbox', { name: 'Allow self-signed certificate (insecure)' }).click();
  await agree.click();
  // Consent was given for s3.home.test. Another address withdraws it, although self-signed
  // certificates remain allowed in the form.
  await endpoint.fill('https://s3.work.test:9000/');
  await expect.element(agree).not.toBeChecked();
  await button('Test & connect').click();
  await expect.element(alert.last()).toHaveTextContent('Confirm the insecure-certificate warning');
  // Without the consent nothing is sent, neither the TLS setting nor the login.
  expect([setTls.mock.calls, login.mock.calls]).toEqual([[], []]);

  await agree.click();
  await button('Test & connect').click();
  await expect.element(dialog).not.toBeInTheDocument();
  const trust = { caBundlePath: null, allowSelfSigned: true, acknowledgeInsecure: true };
  // Stored for the origin without the trailing slash, the form in which the analysis answered it.
  expect(setTls.mock.calls).toEqual([[{ endpoint: 'https://s3.work.test:9000', ...trust }]]);
  // A server without another name goes by its own.
  expect(credentialsStore.getState().profileName).toBe('s3.work.test:9000');

  sendWindowEvent('mirelo:open-compatible-connection');
  await fill();
  await button('Test & connect').click();
  await expect.element(dialog).not.toBeInTheDocument();
  // The second sign-in goes to a server without certificate settings, so it adds a login but no
  // TLS call.
  expect([setTls.mock.calls.length, login.mock.calls.length]).toEqual([1, 2]);
});

test('a saved account of the server with the same key is the active one then, with the new secret', async () => {
  // The same server as the one typed below, written with a capital and a trailing slash. The two
  // must be recognised as equal.
  const home = { ...account, id: 'home', label: 'Home', endpointUrl: 'https://S3.home.test/' };
  const kept = { hasSecret: true, requiresReauthentication: false };
  // Collects only accounts that are saved with a secret, which shows for whom the new secret is
  // meant.
  const saved: unknown[] = [];
  answerApi({
    secureStoreGetAccounts: async () => ({
      success: true,
      accounts: [elsewhere, home].map((one) => ({ ...one, ...kept })),
    }),
    async secureStoreSaveAccounts(accounts) {
      saved.push(...accounts.filter(({ secretAccessKey }) => secretAccessKey));
      // Saving is answered with a failure, and the sign-in is still expected to finish.
      return { success: false, error: '' };
    },
  });
  // Loads the accounts from the answer above, in place of those that beforeEach has set.
  await savedAccountsStore.persist.rehydrate();
  await fill();
  // The typed label does not rename an account that already exists: it stays "Home", as does the
  // profile name.
  await field('Connection label').fill('MinIO');
  await button('Test & connect').click();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(saved).toEqual([expect.objectContaining({ id: 'home', secretAccessKey: 'secret' })]);
  expect(savedAccountsStore.getState().getActiveAccount()).toMatchObject({ id: 'home', label: 'Home' });
  // Shares the key id with the renewed account, but belongs to another server.
  expect(savedAccountsStore.getState().accounts[0]).toEqual({ ...elsewhere, ...kept });
  expect(credentialsStore.getState().profileName).toBe('Home');
});

test('asks for a saved account only for its new secret', async () => {
  // Remembered by endpoint, which is how the preview below knows the provider without being told.
  localStorage.setItem(providerHintsEntry, JSON.stringify({ [elsewhere.endpointUrl!]: 'garage' }));
  // Differs from the label "Office", so the login request shows which of the two names is sent.
  savedAccountsStore.getState().updateAccount('elsewhere', { profileName: 'First name' });
  answerApi({
    secureStoreActivateAccount: async () => ({
      success: false,
      error: 'Saved account credentials are unavailable.',
      reauthenticationRequired: true,
    }),
  });
  // Closes the dialog that beforeEach has opened, so that only the failed switch can bring it
  // back.
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();
  expect(await switchToSavedAccount(elsewhere)).toMatchObject({ reauthenticationRequired: true });
  await expect.element(dialog).toHaveTextContent('Type the secret access key of “Office” again.');
  await expect.element(secret).toHaveFocus();
  await expect.element(dialog.getByText('garage compatibility preview')).toBeVisible();
  // A different key id would otherwise mean another account. Here the dialog was opened for a
  // known one, so that account takes the new key.
  await keyId.fill('renewed');
  await secret.fill('secret');
  await userEvent.keyboard('{Enter}');
  await expect.element(dialog).not.toBeInTheDocument();
  expect(savedAccountsStore.getState()).toMatchObject({
    accounts: [{ id: 'elsewhere', label: 'Office', accessKeyId: 'renewed' }],
    activeAccountId: 'elsewhere',
  });
  expect(savedAccountsStore.getState().accounts).toHaveLength(1);
  expect(login).toHaveBeenLastCalledWith(expect.objectContaining({ profileName: 'First name' }));
  expect(readProviderHint(elsewhere.endpointUrl)).toBe('garage');
});

test('a second server of the same name is told apart', async () => {
  await fill();
  // The other server's account already has this label, and since the endpoints differ it cannot
  // simply be updated. The new account gets a number instead.
  await field('Connection label').fill('Office');
  await button('Test & connect').click();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(savedAccountsStore.getState().getActiveAccount()?.label).toBe('Office 2');
});
