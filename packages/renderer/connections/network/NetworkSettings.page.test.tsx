/*
 * Drives the settings dialog in a browser, from the request to open it down to the calls that
 * reach the bridge, whose answers are faked. `settings` is the fake's store: reading returns it
 * and removing an endpoint replaces it, whereas saving TLS or the proxy is merely recorded by
 * mocks and changes nothing there. Everything is built anew before each test, so the tests do not
 * depend on their order.
 */
import type { CaSummary, NetworkSettingsView } from '@corvane/bridge/connections/networkSettings.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible } from '../../testing/index.ts';
import { ToastProvider } from '../../ui/index.ts';
import { openNetworkSettings } from '../signInRequests.ts';
import { credentialsStore } from '../stores/credentialsStore.ts';
import { NetworkSettingsHost } from './NetworkSettingsHost.tsx';

const dialog = page.getByRole('dialog', { name: 'TLS & proxy settings' });
const button = (name: string) => dialog.getByRole('button', { name, exact: true });
const endpoint = dialog.getByLabelText('S3-compatible endpoint URL for TLS settings');
const caPath = dialog.getByLabelText('Custom CA bundle (PEM)');
const selfSigned = dialog.getByRole('checkbox', { name: 'Allow self-signed certificate (insecure)' });
/**
 * The name is matched in part, so the start of the longer label is enough.
 */
const agree = dialog.getByRole('checkbox', { name: 'I understand the risk' });

/**
 * Fills in the subject alone; the cast covers the rest of the type.
 */
const certificate = (subject: string) => ({ subject }) as CaSummary['certificates'][number];
/**
 * Four certificates, one more than the summary is expected to name, so that the shortened text
 * with “…” appears.
 */
const companyCa: CaSummary = {
  certificateCount: 4,
  certificates: ['CN=Root', 'CN=Web', 'CN=Mail', 'CN=Old'].map(certificate),
  warnings: ['“CN=Old” expired on 2025-01-01.'],
};

/**
 * Reassigned by the removal below, so that the next read shows the list without the removed
 * endpoint.
 */
let settings: NetworkSettingsView;
/**
 * Has no reply of its own after the reset; a test that gets as far as saving TLS must give one.
 */
const setTls = vi.fn();
const setProxy = vi.fn();

beforeEach(async () => {
  vi.resetAllMocks();
  // One endpoint with the self-signed exception and one with a CA bundle. Both are written as
  // origins, the form under which the dialog looks them up.
  settings = {
    endpoints: [
      { endpoint: 'https://nas.test', allowSelfSigned: true, updatedAt: '' },
      { endpoint: 'https://minio.test:9000', caBundlePath: '/ca.pem', allowSelfSigned: false, updatedAt: '' },
    ],
    proxy: { mode: 'manual', url: 'http://proxy.test:8080', noProxy: '.test' },
    environment: { httpsProxy: 'http://env.test:3128', noProxy: 'localhost' },
  };
  // The store outlives a test. A session left in it would supply an endpoint to a dialog that is
  // opened without one.
  credentialsStore.getState().resetCredentials();
  // Has to follow the reset above, which would drop this reply.
  setProxy.mockResolvedValue({ success: true });
  answerApi({
    networkSettingsGet: async () => ({ success: true, settings }),
    networkSettingsSetEndpointTls: setTls,
    networkSettingsSetProxy: setProxy,
    async networkSettingsRemoveEndpointTls({ endpoint: removed }) {
      const endpoints = settings.endpoints.filter((one) => one.endpoint !== removed);
      // Builds a new object, as the dialog may still hold the old one in its state.
      settings = { ...settings, endpoints };
      return { success: true };
    },
    // Accepts the exact path alone, so a leading space that was not trimmed would end in the
    // error.
    networkSettingsInspectCaBundle: async ({ path }) =>
      path === '/company.pem'
        ? { success: true, summary: companyCa }
        : { success: false, error: 'The CA bundle file is empty.' },
  });
  await render(
    <ToastProvider>
      <NetworkSettingsHost />
    </ToastProvider>,
  );
});

test('shows what holds for an endpoint, however it is written, and asks anew before it allows more', async () => {
  openNetworkSettings({ endpoint: 'HTTPS://NAS.test:443/' });
  await expect.element(selfSigned).toBeChecked();
  // An exception that was kept counts as agreed to when it is loaded.
  await expect.element(agree).toBeChecked();
  await expectAccessible(dialog.element());
  // Off and on again: the end state is the same as before, but each change withdraws the consent.
  await selfSigned.click();
  await selfSigned.click();
  await expect.element(agree).not.toBeChecked();
  await button('Save endpoint TLS').click();
  await expect
    .element(dialog.getByRole('alert').first())
    .toHaveTextContent('Confirm the insecure-certificate');
  expect(setTls).not.toHaveBeenCalled();
});

test('says what a CA bundle holds, and trusts it for one endpoint', async () => {
  openNetworkSettings();
  await button('Edit TLS settings for https://minio.test:9000').click();
  await expect.element(caPath).toHaveValue('/ca.pem');
  await caPath.fill('/empty.pem');
  // Leaving the field is what starts the inspection.
  await userEvent.tab();
  await expect.element(dialog.getByText('The CA bundle file is empty.')).toBeVisible();
  await caPath.fill(' /company.pem');
  await userEvent.tab();
  await expect
    .element(dialog.getByText('4 certificates: CN=Root; CN=Web; CN=Mail…', { exact: true }))
    .toBeVisible();
  await expect.element(dialog.getByText('“CN=Old” expired')).toBeVisible();

  // The first save fails and the second succeeds, to show that a failure leaves the typed path in
  // the form.
  setTls.mockResolvedValueOnce({ success: false, error: 'Use an absolute path for the CA bundle.' });
  await button('Save endpoint TLS').click();
  // The title and the message of the notice follow each other without a space in the text content.
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('Not savedUse an absolute path');
  await expect.element(caPath).toHaveValue(' /company.pem');
  setTls.mockResolvedValueOnce({ success: true, key: 'https://minio.test:9000' });
  await button('Save endpoint TLS').click();
  await expect
    .element(page.getByText('Applies to https://minio.test:9000 on the next request.'))
    .toBeVisible();
  expect(setTls.mock.lastCall).toEqual([
    {
      endpoint: 'https://minio.test:9000',
      caBundlePath: '/company.pem',
      allowSelfSigned: false,
      acknowledgeInsecure: false,
    },
  ]);

  // The fake did not store the save, so the form shows “/ca.pem” again after reloading. An empty
  // path afterwards therefore comes from the removal.
  await button('Remove TLS settings for https://minio.test:9000').click();
  await expect.element(caPath).toHaveValue('');
  // The endpoint itself stays in the form, now with nothing set for it.
  await expect.element(button('Clear endpoint TLS')).toBeEnabled();
  await endpoint.fill('');
  await expect.element(button('Clear endpoint TLS')).toBeDisabled();
});

test('sets the proxy, and keeps what is typed there while certificates are saved', async () => {
  // The request below names no endpoint, so the one of this session is used.
  credentialsStore.getState().setManagedSession({
    credentialType: 'accessKey',
    region: 'auto',
    endpointUrl: 'https://nas.test',
  });
  openNetworkSettings();
  await expect.element(endpoint).toHaveValue('https://nas.test');
  const url = dialog.getByLabelText('Proxy URL');
  await expect.element(url).toHaveValue('http://proxy.test:8080');
  await url.fill('');
  await expect.element(button('Save proxy')).toBeDisabled();
  await url.fill(' http://other.test:8080 ');
  setTls.mockResolvedValue({ success: true, key: 'https://nas.test' });
  await button('Save endpoint TLS').click();
  await expect.element(page.getByText('TLS settings saved')).toBeVisible();
  // Saving TLS reloads all settings, but the proxy in them is unchanged, so the proxy form is not
  // mounted anew and keeps its text, spaces included.
  await expect.element(url).toHaveValue(' http://other.test:8080 ');
  await button('Save proxy').click();
  await expect.poll(() => setProxy.mock.calls.length).toBe(1);

  // Holds the reply back, so that the dialog can be examined while the save runs.
  const saving = Promise.withResolvers<object>();
  setProxy.mockReturnValueOnce(saving.promise);
  const environment = dialog.getByRole('radio', { name: 'Use HTTPS_PROXY / NO_PROXY from the environment' });
  await expect
    .element(environment)
    .toHaveAccessibleDescription('Detected http://env.test:3128 (NO_PROXY: localhost)');
  await environment.click();
  await userEvent.keyboard('{Enter}');
  await expect.element(button('Saving…')).toBeDisabled();
  // Closing is ignored during a save; the same key closes the dialog at the end of the test.
  await userEvent.keyboard('{Escape}');
  await expect.element(button('Close').first()).toBeDisabled();
  saving.resolve({ success: true });
  await expect.element(button('Save proxy')).toBeEnabled();
  // The manual proxy is sent trimmed and with its bypass list, the environment mode without
  // either.
  expect(setProxy.mock.calls).toEqual([
    [{ mode: 'manual', url: 'http://other.test:8080', noProxy: '.test' }],
    [{ mode: 'environment' }],
  ]);
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();
});

test('replaces nothing that it could not read', async () => {
  // Replaces the reading that the setup answered, before the dialog asks for it.
  answerApi({ networkSettingsGet: async () => ({ success: false, error: 'The settings are damaged.' }) });
  openNetworkSettings({ endpoint: 'https://nas.test' });
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('The settings are damaged.');
  // An endpoint is filled in, so it is the unread settings that keep the button disabled.
  await expect.element(button('Clear endpoint TLS')).toBeDisabled();
  await expect.element(button('Save proxy')).toBeDisabled();
});
