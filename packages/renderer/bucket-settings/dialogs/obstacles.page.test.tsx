/*
 * Puts the same obstacles before the sections of both dialogs and checks that each one explains
 * itself: a read that fails, a read-only profile and a change that fails. The first two walk
 * through the table of sections, whose role and name point to the control that changes the
 * setting; after a failed read it must be absent, on a read-only profile present but disabled. The
 * third takes one switch and one form as examples. Answers and endpoint have to be set before
 * anything is rendered, as the sections read when they mount.
 */
import type { Api } from '@corvane/bridge/api.ts';
import { bucketSettingsRequests } from '@corvane/bridge/bucket-settings/requests.ts';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, holdTime, inWindow, readOnlyProfile } from '../../testing/index.ts';
import type { ToolDialogProps } from '../../window/index.ts';
import { AdvancedFeaturesDialog } from './AdvancedFeaturesDialog.tsx';
import { BucketSettingsDialog } from './BucketSettingsDialog.tsx';

/** What changes each section's setting. */
const sections = [
  [BucketSettingsDialog, 'Versioning', 'switch', 'Bucket Versioning'],
  [BucketSettingsDialog, 'Lifecycle', 'button', 'Add Rule'],
  [BucketSettingsDialog, 'Notifications', 'button', 'Add Notification'],
  [BucketSettingsDialog, 'Replication', 'button', 'Add Rule'],
  [BucketSettingsDialog, 'Inventory', 'button', 'Add Configuration'],
  [AdvancedFeaturesDialog, 'Acceleration', 'switch', 'Transfer Acceleration'],
  [AdvancedFeaturesDialog, 'Requester Pays', 'switch', 'Requester Pays'],
  [AdvancedFeaturesDialog, 'Tags', 'button', 'Add Tag'],
  [AdvancedFeaturesDialog, 'Logging', 'button', 'Enable'],
  [AdvancedFeaturesDialog, 'Lock', 'button', 'Configure'],
  [AdvancedFeaturesDialog, 'Tiering', 'button', 'Add'],
  [AdvancedFeaturesDialog, 'Batch', 'button', 'New job'],
] as const;

/** Opens each section in turn, in the dialog that has it. */
async function throughSections(look: (section: (typeof sections)[number]) => Promise<void>) {
  // `Map.groupBy` keeps the order of the table and gives one entry for each dialog, so each is
  // rendered once and its tabs are clicked through: five for the first, seven for the second.
  for (const [Dialog, ofDialog] of Map.groupBy(sections, ([dialog]) => dialog)) {
    // No `onOpenChange` is given, so `look` must not do anything that closes the dialog.
    const props: Partial<ToolDialogProps> = { bucketName: 'films', isOpen: true };
    const { unmount } = await render(inWindow(<Dialog {...(props as ToolDialogProps)} />));
    for (const section of ofDialog) {
      await page.getByRole('tab', { name: section[1], exact: true }).click();
      await look(section);
    }
    // The next dialog may come only when this one is gone, since tabs and panels are looked up in
    // the whole page.
    await unmount();
  }
}

/**
 * Without an endpoint the connection is to AWS; with one it is to a compatible server. The store
 * is shared by the tests, so it is put back to AWS at the end of each.
 */
function connectTo(endpointUrl: string | undefined) {
  credentialsStore.setState({ endpointUrl });
  onTestFinished(() => {
    credentialsStore.setState({ endpointUrl: undefined });
  });
}

const server = 'https://nas.example';
/**
 * Each row has the error code, the endpoint, a part of the advice and the button that leads on.
 * The first two happen on AWS, the last two on a compatible server, where the remedy is to sign in
 * to AWS.
 */
const obstacles = [
  ['AccessDenied', undefined, 'lacks the permission s3:', 'Use another account'],
  ['ECONNRESET', undefined, 'AWS cannot be reached. Check your network', 'TLS and proxy settings'],
  ['NotImplemented', server, 'This server does not support that.', 'Sign in to AWS'],
  ['UNSUPPORTED_ENDPOINT', server, 'This server does not support that.', 'Sign in to AWS'],
] as const;

test.each(obstacles)('%s: each section says why it could not be read, and leads on', async (...obstacle) => {
  const [code, endpointUrl, advice, remedy] = obstacle;
  connectTo(endpointUrl);
  // Has to come before the rendering, so that the waits between retries run on the held clock and
  // the test can skip them.
  holdTime();
  const refuse = async () => ({ success: false, code, error: 'The reason.' });
  const names = Object.keys(bucketSettingsRequests);
  answerApi(Object.fromEntries(names.map((name) => [name, refuse])) as Partial<Api>);
  // Must follow the refusals, which include this name. The acceptance can be read, so in Requester
  // Pays it is the bucket's own setting that fails.
  answerApi({ getRequesterPaysAcceptance: async () => ({ success: true, accepted: false }) });
  await throughSections(async ([, tab, role, name]) => {
    // What may pass is retried first.
    await vi.advanceTimersByTimeAsync(8000);
    const panel = page.getByRole('tabpanel', { name: tab });
    await expect.element(panel.getByRole('alert')).toHaveTextContent(advice);
    await expect.element(panel.getByRole('button', { name: remedy })).toBeVisible();
    await expect.element(panel.getByRole('button', { name: 'Try again' })).toBeVisible();
    // While the present setting is unknown the control is not there at all, so nobody can
    // overwrite what they have not seen.
    expect(panel.getByRole(role, { name, exact: true }).query()).toBeNull();
  });
});

test('on a read-only profile each section shows what there is, changes nothing, and says why', async () => {
  // Keeps the literal type `true`, which the answer types need to tell success from failure.
  const success = true as const;
  // All reads succeed, mostly with nothing set, so that only the profile can be what disables the
  // controls.
  answerApi({
    ...readOnlyProfile,
    getBucketVersioning: async () => ({ success, status: 'Disabled', mfaDelete: 'Disabled' }),
    getBucketLifecycleConfiguration: async () => ({ success, rules: [] }),
    getBucketNotificationConfiguration: async () => ({
      success,
      lambdaConfigurations: [],
      queueConfigurations: [],
      topicConfigurations: [],
      eventBridgeConfiguration: { enabled: false },
    }),
    getBucketReplication: async () => ({ success, role: null, rules: [] }),
    listBucketInventoryConfigurations: async () => ({ success, configurations: [] }),
    getBucketAccelerateConfiguration: async () => ({ success, status: 'Suspended' }),
    getBucketRequestPayment: async () => ({ success, payer: 'BucketOwner' }),
    getBucketTagging: async () => ({ success, tags: [] }),
    getBucketLogging: async () => ({ success, logging: null }),
    getObjectLockConfiguration: async () => ({ success, configuration: null }),
    listBucketIntelligentTieringConfigurations: async () => ({ success, configurations: [] }),
    getBucketRegion: async () => ({ success, region: 'eu-west-1' }),
    listBatchJobs: async () => ({ success, jobs: [] }),
  });
  await throughSections(async ([, tab, role, name]) => {
    const panel = page.getByRole('tabpanel', { name: tab });
    await expect.element(panel.getByText(/^Read-only profile/)).toBeVisible();
    // Unlike after a failed read, the control stays in sight here, but disabled.
    await expect.element(panel.getByRole(role, { name, exact: true })).toBeDisabled();
  });
});

// The patterns span the whole text: first what is wrong, then what helps, and at the end the
// server's own words in brackets, as in "(The reason.)".
test.each([
  ['AccessDenied', undefined, /^This sign-in lacks a permission.*use another account\. \(The reason\.\)$/],
  ['ECONNRESET', undefined, /^AWS cannot be reached.*then try again\. \(The reason\.\)$/],
  ['NotImplemented', server, /^This server does not support that.*\(The reason\.\)$/],
])('%s: a change that failed says why, and what helps', async (code, endpointUrl, advice) => {
  connectTo(endpointUrl);
  const refuse = async () => ({ success: false as const, code, error: 'The reason.' });
  // The reads succeed so that the controls appear; only the two changes are refused.
  answerApi({
    getBucketAccelerateConfiguration: async () => ({ success: true, status: 'Suspended' }),
    putBucketAccelerateConfiguration: refuse,
    getBucketTagging: async () => ({ success: true, tags: [{ key: 'kind', value: 'raw' }] }),
    putBucketTagging: refuse,
  });
  const props: Partial<ToolDialogProps> = { bucketName: 'films', isOpen: true };
  await render(inWindow(<AdvancedFeaturesDialog {...(props as ToolDialogProps)} />));
  await page.getByRole('switch', { name: 'Transfer Acceleration' }).click();
  await expect.element(page.getByText(advice)).toBeVisible();

  await page.getByRole('tab', { name: 'Tags' }).click();
  // The value goes from 'raw' to 'cut', so there is a real change to save.
  await page.getByLabelText('Tag 1 value').fill('cut');
  await page.getByRole('button', { name: 'Save Tags' }).click();
  // Looked for in the panel alone, since the same advice may still be on the page from the first
  // change.
  await expect.element(page.getByRole('tabpanel').getByText(advice)).toBeVisible();
});
