/*
 * Drives Auth Doctor in a real browser page through its host, with the bridge calls replaced by
 * mocks. Most tests open it with openAuthDoctor, act as a user would, and then compare the
 * requests that reached `run` with what the dialog shows. The answer is nearly always the same
 * diagnosis, so it is the request, not the findings, that tells which target was examined. The
 * last test calls isNetworkRelatedCheck directly.
 */
import type { Api } from '@corvane/bridge/api.ts';
import type { AuthCheck, AuthDiagnosis, ExaminableProfile } from '@corvane/bridge/sign-in/authDoctor.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, choose, expectAccessible, inWindow, review } from '../../testing/index.ts';
import { subscribeWindowEvent } from '../../window/index.ts';
import { openAuthDoctor } from '../signInRequests.ts';
import { credentialsStore } from '../stores/credentialsStore.ts';
import { AuthDoctorHost } from './AuthDoctorHost.tsx';
import { isNetworkRelatedCheck } from './isNetworkRelatedCheck.ts';

/**
 * Locators look elements up when they are used, so these can be made before any dialog exists.
 */
const dialog = page.getByRole('dialog', { name: 'Auth Doctor' });
const button = (name: string) => dialog.getByRole('button', { name, exact: true });
const results = dialog.getByRole('region', { name: 'Diagnosis results' });
const code = dialog.getByLabelText('Six-digit MFA code');

/**
 * Fails and has both a detail and a fix, so that every part of a finding is rendered.
 */
const clock: AuthCheck = {
  id: 'clock',
  label: 'Clock',
  status: 'fail',
  summary: 'It is 20 minutes behind.',
  detail: 'By the server’s clock.',
  fix: 'Set it.',
};
/**
 * A skipped identity check is what makes the dialog offer the signed request, provided the session
 * has an endpoint.
 */
const identity: AuthCheck = {
  id: 'identity',
  label: 'Identity',
  status: 'skipped',
  summary: 'Not examined.',
};
const diagnosis: AuthDiagnosis = {
  generatedAt: '',
  targetLabel: 'Active session',
  overall: 'failing',
  checks: [clock, identity],
  identity: { arn: 'arn:aws:iam::123456789012:user/ada' },
  expiries: [],
  network: { sources: [] },
  report: 'The report',
};
/**
 * The label is the same for each, so only the name and the use of MFA tell these profiles apart.
 */
const profileOf = (name: string, usesMfa = false): ExaminableProfile => ({
  name,
  kind: 'static-keys',
  label: 'Long-term access keys',
  usesMfa,
});

const run = vi.fn<Api['authDoctorRun']>();
const list = vi.fn<Api['authDoctorListProfiles']>();
beforeEach(async () => {
  // Has to come before the answers below, since it would wipe them too.
  vi.resetAllMocks();
  run.mockResolvedValue({ success: true, result: diagnosis });
  list.mockResolvedValue({ success: true, profiles: [profileOf('admin', true), profileOf('work')] });
  // The store is shared by the tests, and one of them puts an endpoint into it.
  credentialsStore.getState().resetCredentials();
  answerApi({ authDoctorRun: run, authDoctorListProfiles: list });
  await render(inWindow(<AuthDoctorHost />));
});

/**
 * What a plain run on the session sends. The other tests spread it and override what differs.
 * toEqual takes an undefined errorMessage and a missing one as equal.
 */
const session = { target: 'active', errorMessage: undefined, includeCompatibleRequest: false };

test('diagnoses the session at once, and says what fails, why and what helps', async () => {
  const copied = vi.fn(async () => {});
  answerApi({ writeClipboardText: copied });
  openAuthDoctor();
  // The texts of neighbouring elements run together without spaces: title, target label, then ARN.
  await expect
    .element(results.getByRole('alert'))
    .toHaveTextContent('Authentication is failingActive sessionarn:aws:iam::123456789012:user/ada');
  await expect
    .element(results.getByRole('listitem').first())
    .toHaveTextContent('ClockIt is 20 minutes behind.By the server’s clock.Fix: Set it.Fail');
  // One call exactly: opening starts the diagnosis, and the profiles arriving later do not start
  // another.
  expect(run.mock.calls).toEqual([[session]]);
  await expectAccessible(dialog.element());
  await button('Copy redacted report').click();
  await expect.element(page.getByText('Secrets and full key IDs are redacted.')).toBeVisible();
  expect(copied).toHaveBeenCalledWith('The report');
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();
});

test('examines the server where signing in has failed, and not the session', async () => {
  const endpoint = 'https://nas.example.com:7480';
  const errorMessage = 'The server answered with the error SignatureDoesNotMatch.';
  openAuthDoctor({ endpoint, errorMessage });
  await expect.element(results).toBeVisible();
  // The endpoint goes along only because the target is the server.
  expect(run.mock.calls).toEqual([[{ ...session, target: 'server', endpoint, errorMessage }]]);
  // The mode is named after the host with its port, not after the whole URL.
  await expect.element(button('nas.example.com:7480')).toHaveAttribute('aria-pressed', 'true');
  await expectAccessible(dialog.element());
  await button('Active session').click();
  await button('Run diagnosis').click();
  // The error still goes along after the target has changed, but the endpoint does not.
  await expect.poll(() => run.mock.lastCall).toEqual([{ ...session, errorMessage }]);
});

test('waits for the code of an MFA device, and forgets it after use', async () => {
  openAuthDoctor({ profileName: 'admin', errorMessage: 'Access Denied' });
  await expect.element(dialog.getByText('Explaining this error')).toBeVisible();
  // The letter is dropped, which leaves four digits. That is short of six, so the button stays
  // disabled and nothing has run.
  await code.fill('12a34');
  await expect.element(code).toHaveValue('1234');
  await expect.element(button('Run diagnosis')).toBeDisabled();
  expect(run).not.toHaveBeenCalled();
  // The seventh digit is cut off, which leaves 123456, and Enter submits the form.
  await code.fill('1234567');
  await userEvent.keyboard('{Enter}');
  await expect.element(results).toBeVisible();
  const request = { ...session, errorMessage: 'Access Denied' };
  const profile = { target: 'profile', profileName: 'admin', mfaCode: '123456' };
  expect(run.mock.calls).toEqual([[{ ...request, ...profile }]]);
  await expect.element(code).toHaveValue('');

  // Another target clears the findings but starts nothing, so the next run has to be asked for.
  await button('Active session').click();
  await expect.element(results).not.toBeInTheDocument();
  await button('Run diagnosis').click();
  await expect.element(results).toBeVisible();
  // Shows that neither the profile nor its code is left in a request for the session.
  expect(run.mock.lastCall).toEqual([request]);
});

test('examines the profile that it is opened for, and the one chosen last when it opens again', async () => {
  // This name is not in the list, so no code is asked for and the diagnosis starts once the list
  // has arrived.
  openAuthDoctor({ profileName: 'elsewhere' });
  await expect.element(results).toBeVisible();
  expect(run.mock.calls).toEqual([[{ ...session, target: 'profile', profileName: 'elsewhere' }]]);
  await choose('AWS profile to test', 'work — Long-term access keys');
  await expect.element(results).not.toBeInTheDocument();
  await userEvent.keyboard('{Escape}');
  // Opened without a profile, it examines the session first. The choice of "work" was kept by the
  // host, which stays mounted.
  openAuthDoctor();
  await expect.element(results).toBeVisible();
  await button('AWS profile (~/.aws)').click();
  await expect.element(dialog.getByRole('combobox')).toHaveTextContent('work — Long-term access keys');
});

test('does not close while it runs, and says why a run came to nothing', async () => {
  // Left pending so that the test decides when the run ends.
  const running = Promise.withResolvers<Awaited<ReturnType<Api['authDoctorRun']>>>();
  run.mockReturnValueOnce(running.promise);
  list.mockResolvedValue({ success: false, error: 'EACCES: permission denied', profiles: [] });
  openAuthDoctor();
  await expect.element(dialog.getByText('Checking credentials, endpoints, clock and TLS…')).toBeVisible();
  await expect.element(button('Close')).toBeDisabled();
  // Has no effect during the run: the alert expected below is looked up inside the same dialog.
  await userEvent.keyboard('{Escape}');
  running.resolve({ success: false, error: 'Auth Doctor is already running.' });
  await expect
    .element(dialog.getByRole('alert'))
    .toHaveTextContent('Auth Doctor could not runAuth Doctor is already running.');
  // The list has failed as well, so its error takes the place of the placeholder, and without a
  // profile there is nothing to run.
  await button('AWS profile (~/.aws)').click();
  await expect.element(dialog.getByRole('combobox')).toHaveTextContent('EACCES: permission denied');
  await expect.element(button('Run diagnosis')).toBeDisabled();
});

test('sends a signed request to a compatible server only after a review', async () => {
  const endpointUrl = 'https://nas.test';
  credentialsStore.getState().setManagedSession({ credentialType: 'accessKey', region: 'auto', endpointUrl });
  const asked = vi.fn();
  const end = subscribeWindowEvent('mirelo:open-network-settings', asked);
  openAuthDoctor();
  // Queued before the click, as the click is what asks for the review.
  review.mockResolvedValueOnce(false);
  await button('Verify keys with a signed request').click();
  await expect
    .poll(() => review.mock.lastCall?.[0])
    .toMatchObject({
      operation: 's3-compatible-request',
      region: 'auto',
      resource: endpointUrl,
    });
  // Only the run from opening the dialog has happened; the declined review added none.
  expect(run).toHaveBeenCalledOnce();
  review.mockResolvedValueOnce(true);
  await button('Verify keys with a signed request').click();
  await expect.poll(() => run.mock.lastCall).toEqual([{ ...session, includeCompatibleRequest: true }]);
  await button('TLS & proxy settings').click();
  expect(asked).toHaveBeenCalledWith({ endpoint: endpointUrl });
  end();
});

// A passing check is never related, whatever its id. Otherwise either the id or a word in the
// summary is enough: "Certificate" counts in spite of its capital, while "The key is wrong"
// matches nothing.
test.each([
  [{ id: 'tls-config', status: 'warn', summary: '' }, true],
  [{ id: 'reach-s3.test', status: 'fail', summary: '' }, true],
  [{ id: 'reach-s3.test', status: 'pass', summary: '' }, false],
  [{ id: 'identity', status: 'fail', summary: 'The Certificate is wrong' }, true],
  [{ id: 'identity', status: 'fail', summary: 'The key is wrong' }, false],
] as const)('offers the network settings for %j: %s', (check, isRelated) => {
  expect(isNetworkRelatedCheck({ label: '', ...check })).toBe(isRelated);
});
