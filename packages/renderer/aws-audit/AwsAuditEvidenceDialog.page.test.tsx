/*
 * Opens the audit dialog in a browser page against a faked API and reads its text, tab by tab.
 * `evidence` and `account` are what the API answers with; a test sets them before it opens the
 * dialog, or between opening and refreshing. Texts are compared without gaps between elements, so
 * a badge follows its name directly.
 */
import type { BucketEvidence, OrganizationEvidence } from '@corvane/bridge/aws-audit/requests.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow } from '../testing/index.ts';
import { AwsAuditEvidenceDialog } from './AwsAuditEvidenceDialog.tsx';

/**
 * Keeps the literal type `true`, which would widen to `boolean` inside the replies.
 */
const success = true as const;
/**
 * An answer in which everything could be read and nothing was found. It has one limitation for
 * each source, told apart by how the text begins.
 */
const none: BucketEvidence = {
  cloudTrailEvents: [],
  analyzers: [{ name: 'main' }],
  findings: [],
  warnings: [],
  limitations: [
    'CloudTrail LookupEvents covers management events.',
    'Access Analyzer findings are regional.',
  ],
};
const dialog = page.getByRole('dialog');
let evidence: BucketEvidence;
let account: OrganizationEvidence;

// Starts each test from the same answers, whatever the one before has set.
beforeEach(() => {
  evidence = none;
  account = { accountId: '123456789012', organizationError: 'You may not.', configurations: [] };
  // The functions read the variables when they are called, not when they are set up, so a later
  // request gets the new values.
  answerApi({
    awsAuditInspectBucket: vi.fn(async () => ({ success, ...evidence })),
    awsAuditOrganizationStorageLens: async () => ({ success, ...account }),
  });
});

const open = (tab?: string) =>
  render(inWindow(<AwsAuditEvidenceDialog isOpen onOpenChange={() => {}} bucketName="photos" tab={tab} />));
const choose = (name: string) => dialog.getByRole('tab', { name }).click();

test('shows what was done, who has access from outside, and what the reports are about', async () => {
  evidence = {
    ...none,
    cloudTrailEvents: [
      {
        id: '1',
        name: 'PutBucketPolicy',
        username: 'ada',
        sourceIp: '192.0.2.1',
        readOnly: false,
        resources: [],
      },
    ],
    findings: [{ id: 'f1', findingType: 'ExternalAccess', status: 'ACTIVE', analyzerName: 'main' }],
  };
  account = {
    accountId: '123456789012',
    organization: { id: 'o-1', managementAccountId: '2', featureSet: 'ALL' },
    configurations: [
      {
        id: 'team',
        enabled: true,
        include: { Buckets: ['arn:aws:s3:::photos'] },
        exclude: { Regions: ['eu-west-1'] },
      },
      { id: 'closed', enabled: false, error: 'You may not.' },
    ],
  };
  await open();
  // The word "change" is the badge for an event whose `readOnly` is false.
  await expect.element(dialog).toHaveTextContent('PutBucketPolicychange');
  await expect.element(dialog).toHaveTextContent('Who: adaFrom: 192.0.2.1');
  await expectAccessible(dialog.element());
  await choose('Access Analyzer');
  await expect.element(dialog).toHaveTextContent('External Accessactive');
  await choose('Organization & Storage Lens');
  await expect.element(dialog).toHaveTextContent('Account: 123456789012Organization: o-1');
  // The bucket is given as an ARN and shown by its name alone; the excluded region follows after
  // "without".
  await expect.element(dialog).toHaveTextContent('Reports on: photos, without eu-west-1');
  // A dashboard with an error shows that error in place of its scope.
  await expect.element(dialog).toHaveTextContent('closedoffIts scope could not be read: You may not.');
  await expectAccessible(dialog.element());
});

test('says "none" only for what could be read, and asks again', async () => {
  evidence = { ...none, warnings: ['CloudTrail unavailable: You may not.'] };
  await open();
  await expect.element(dialog).toHaveTextContent('CloudTrail unavailable: You may not.');
  // A warning about CloudTrail must keep the empty state away, as an unread source does not prove
  // that there were no events.
  await expect.element(dialog).not.toHaveTextContent('No events');
  // The next request finds nothing in the way, so after the refresh the empty state may appear.
  evidence = none;
  await dialog.getByRole('button', { name: 'Refresh' }).click();
  await expect.element(dialog).toHaveTextContent('No events in the last 30 days');
  await choose('Access Analyzer');
  await expect.element(dialog).toHaveTextContent('No access from outside was foundLooked at by main.');
});

test('opens at the part that was asked for', async () => {
  await open('organization');
  // The missing organization is explained, and the dashboards are still reported on below it.
  await expect.element(dialog).toHaveTextContent('No organization to showYou may not.');
  await expect.element(dialog).toHaveTextContent('This account has no dashboards');
});
