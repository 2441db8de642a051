/*
 * Renders the export dialog in a browser with made-up answers for the bucket's settings. One test
 * covers settings that the server doesn't have, the other a setting that was only partly
 * understood. The first calls for a quiet line, the second for an alert, and both check which
 * format is open.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow } from '../../testing/index.ts';
import { IacExportDialog } from './IacExportDialog.tsx';

const success = true as const;
const lacks = async () => ({ success: false as const, error: 'Not here', code: 'NotImplemented' });
const dialog = page.getByRole('dialog');

/**
 * Describes a bucket with hardly anything set up, on a server without notifications and
 * replication. Call it before giving a test's own answers, which are meant to take the place of
 * these.
 */
function answerReadings(): void {
  answerApi({
    getBucketRegion: async () => ({ success, region: 'garage' }),
    getBucketVersioning: async () => ({ success, status: 'Disabled', mfaDelete: 'Disabled' }),
    getBucketLifecycleConfiguration: async () => ({ success, rules: [] }),
    getBucketCors: async () => ({ success, rules: [] }),
    getBucketPolicy: async () => ({ success, policy: null }),
    getPublicAccessBlock: async () => ({ success, config: null }),
    // A bucket without a website answers with a failure. It must count as nothing set up, so
    // neither the alert nor the quiet line may mention it.
    getBucketWebsite: async () => ({ success: false, error: 'None', code: 'NoSuchWebsiteConfiguration' }),
    getBucketNotificationConfiguration: lacks,
    getBucketReplication: lacks,
    getBucketEncryption: async () => ({ success, encryption: null }),
  });
}

const open = (tab?: string) =>
  render(inWindow(<IacExportDialog isOpen onOpenChange={() => {}} bucketName="photos" tab={tab} />));

test('tells in a quiet line what another server does not have, and opens on the format asked for', async () => {
  const before = credentialsStore.getState();
  // The store outlives the test, so its state is put back whole; `true` replaces the state where a
  // merge would keep added fields.
  onTestFinished(() => void credentialsStore.setState(before, true));
  credentialsStore.setState({ endpointUrl: 'https://s3.home.test' });
  answerReadings();
  await open('terraform');
  await expect
    .element(dialog)
    .toHaveTextContent("doesn't support event notifications, replication, so the export leaves them out.");
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  await expect.element(page.getByRole('tab', { name: 'Terraform', selected: true })).toBeVisible();
  // The server calls its region "garage", yet the template is expected to name us-east-1.
  await expect.element(dialog).toHaveTextContent('region = "us-east-1"');
  await expectAccessible(dialog.element());
});

test('leaves out rules with a part that would be lost, and says so', async () => {
  answerReadings();
  const rules = [{ id: 'all', expiration: { days: 1 } }];
  answerApi({
    // The rule itself is readable, but `unknownPart` marks something beside it that the export
    // could not express.
    getBucketLifecycleConfiguration: async () => ({ success, rules, unknownPart: 'Moon' }),
    getBucketNotificationConfiguration: async () => ({
      success,
      lambdaConfigurations: [],
      queueConfigurations: [],
      topicConfigurations: [],
      eventBridgeConfiguration: { enabled: false },
    }),
    getBucketReplication: async () => ({ success, role: null, rules: [] }),
  });
  // No format has this id, so the first one, CDK (TS), is expected to open.
  await open('no format');
  await expect.element(page.getByRole('alert')).toHaveTextContent('lifecycle rules (unknown part Moon)');
  await expect.element(page.getByRole('tab', { name: 'CDK (TS)', selected: true })).toBeVisible();
  // The known expiration of one day is left out too, since a partial rule set could pass for the
  // whole.
  await expect.element(dialog).not.toHaveTextContent('lifecycleRules');
});
