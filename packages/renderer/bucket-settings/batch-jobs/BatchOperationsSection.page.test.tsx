/*
 * Draws the batch jobs section in a browser page against made-up answers of the API. One shared
 * record holds the jobs of each Region: the create and update answers change it and the listing
 * reads it, so a test sees on the page what its own clicks caused. The record and the mocks are
 * reset before each test, and a test that needs jobs puts them in before it draws the section. The
 * first test goes the whole way of a job, from a refused preview through the review and a lost
 * answer to its place in the list.
 */
import type {
  BatchJobPreview,
  BatchJobSummary,
  BatchManifestSummary,
} from '@corvane/bridge/bucket-settings/batchJobs.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { cliDialogStore } from '../../connections/index.ts';
import { answerApi, choose, expectAccessible, inWindow, review } from '../../testing/index.ts';
import { QuestionHost } from '../../ui/index.ts';
import { BatchOperationsSection } from './BatchOperationsSection.tsx';

/**
 * The whole name has to match, so “Cancel” does not also find “Cancel job fedcba9876543210...”.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
/**
 * Takes the first match, since a text may be on the page more than once and a locator with several
 * matches fails.
 */
const shown = (text: string) => expect.element(page.getByText(text).first()).toBeVisible();
const role = 'arn:aws:iam::123456789012:role/batch';
const counted: BatchManifestSummary = {
  format: 'S3BatchOperations_CSV_20180820',
  bucket: 'films',
  key: 'manifest.csv',
  eTag: 'new',
  sizeBytes: 2 ** 21,
  objects: 1_234_567,
  objectsEstimated: true,
  sampleKeys: ['summer party.mov'],
  sourceBucket: 'films',
};
/**
 * The total is the sum of the known parts, 0.25 + 1.234567 = 1.484567, and leaves out the
 * operation, whose cost is null. The page rounds each amount by itself, to $1.48 and $1.23.
 */
const estimate: BatchJobPreview['estimate'] = {
  objects: 1_234_567,
  jobUsd: 0.25,
  objectsUsd: 1.234567,
  operationUsd: null,
  operationLabel: 'Restore requests and retrieval',
  totalUsd: 1.484567,
  notes: ['Copies add storage.'],
  pricesReviewedAt: '2026-10-23',
  sourceUrl: '',
};

/** By Region. */
let jobs: Record<string, BatchJobSummary[]>;
const preview = vi.fn<typeof api.previewBatchJob>();
const create = vi.fn<typeof api.createBatchJob>();
const update = vi.fn<typeof api.updateBatchJobStatus>();

beforeEach(async () => {
  // Both Regions need a list, even an empty one, because the answers below use theirs without a
  // check.
  jobs = { 'eu-west-1': [], 'us-west-2': [] };
  review.mockReset().mockResolvedValue(true);
  // The token is the number of previews asked for so far, this one included, so each review gets
  // its own. A one-time answer counts too: after one refusal the next preview has “2”. The Region
  // differs from that of the bucket, so that a test can tell in which of the two a job is made.
  preview.mockReset().mockImplementation(async ({ config }) => ({
    success: true,
    config: { ...config, clientRequestToken: `${preview.mock.calls.length}` },
    region: 'us-west-2',
    warnings: ['It charges per job.'],
    manifest: counted,
    estimate,
  }));
  // The job joins the list of the Region that was asked for. A one-time rejection runs instead of
  // this function, so it adds no job.
  create.mockReset().mockImplementation(async ({ region = '' }) => {
    jobs[region]!.push({ jobId: '0123456789abcdef-1', status: 'Suspended' });
    return { success: true, jobId: '0123456789abcdef-1' };
  });
  // “Ready” turns into “Active”, and any other request into “Cancelled”. The other jobs of the
  // Region stay as they are.
  update.mockReset().mockImplementation(async ({ region = '', jobId, requestedJobStatus }) => {
    const status = requestedJobStatus === 'Ready' ? 'Active' : 'Cancelled';
    jobs[region] = jobs[region]!.map((job) => (job.jobId === jobId ? { ...job, status } : job));
    return { success: true, jobId, status };
  });
  answerApi({
    getBucketRegion: async () => ({ success: true, region: 'eu-west-1' }),
    // One to a page.
    listBatchJobs: async ({ region = '', nextToken = '0' }) => {
      // A token is the index of the job to come. With two jobs, the first call has no token and
      // returns job 0 with the token “1”; the second returns job 1 and, as 2 < 2 is false, no
      // token, which ends the listing.
      const next = Number(nextToken) + 1;
      const all = jobs[region]!;
      return {
        success: true,
        jobs: all.slice(next - 1, next),
        nextToken: next < all.length ? `${next}` : undefined,
      };
    },
    previewBatchJob: preview,
    createBatchJob: create,
    updateBatchJobStatus: update,
  });
});

const show = () =>
  render(
    inWindow(
      <>
        <BatchOperationsSection bucketName="films" />
        <QuestionHost />
      </>,
    ),
  );

test('a job is looked over, and made exactly as it was shown, where its objects are', async () => {
  await show();
  await shown('No batch jobs found for this account.');
  await button('New job').click();
  await choose('Batch operation', 'Restore archived objects');
  await page.getByLabelText('Batch restore days').fill('3');
  await choose('Batch restore tier', 'Bulk');
  await page.getByLabelText('Batch role ARN').fill(role);
  // An emptied priority has to arrive as 0, both in the review and in the request.
  await page.getByLabelText('Batch job priority').fill('');
  preview.mockResolvedValueOnce({
    success: false,
    error: 'Another list.',
    errors: ['Another list.'],
    warnings: [],
    currentETag: 'new',
  });
  await button('Review exact job').click();
  await shown('Another list.');
  // One press fills in the ETag and takes the notice away, but the job still has to be sent for
  // review again.
  await button('Use current ETag new').click();
  await expect.element(page.getByLabelText('Batch manifest ETag')).toHaveValue('new');
  expect(page.getByText('Another list.').query()).toBeNull();

  await button('Review exact job').click();
  const panel = page.getByRole('region', { name: 'Batch job review' });
  // Texts of neighboring elements are joined without a space, hence “priority 0About”.
  await expect
    .element(panel)
    .toHaveTextContent(
      /^Restore archived objects · priority 0About 1,234,567 objects in the manifest \(estimated from the first 1 MiB\)ETag verified · manifest 2.00 MBFirst keys:summer party.movEstimated cost \$1.48.*Objects processed: \$1.23Restore requests and retrieval: not estimatedCopies add storage.*films\/manifest.csv @ new.*RestoreFor 3 day\(s\), tier Bulk/,
    );
  await expectAccessible();
  // This is what the form sent. It has no token yet, for that comes with the answer, and it is
  // compared again with what is created below.
  const config = preview.mock.lastCall![0].config;
  expect(config).toEqual({
    roleArn: role,
    description: '',
    priority: 0,
    confirmationRequired: true,
    manifest: {
      spec: { format: 'S3BatchOperations_CSV_20180820', fields: ['Bucket', 'Key'] },
      location: { objectArn: 'arn:aws:s3:::films/manifest.csv', eTag: 'new' },
    },
    operation: { type: 'S3InitiateRestoreObject', expirationInDays: 3, glacierJobTier: 'BULK' },
    report: {
      bucket: 'arn:aws:s3:::films',
      prefix: 'batch-reports',
      format: 'Report_CSV_20180820',
      enabled: true,
      reportScope: 'AllTasks',
    },
  });

  // From here on the form differs from the reviewed job. The job that is made must still have the
  // role that was shown.
  await page.getByLabelText('Batch role ARN').fill('');
  await shown('You have changed the form since');
  await expect.element(button('Create suspended job')).toBeDisabled();
  await page.getByRole('checkbox', { name: 'Confirm exact Batch Operations job' }).click();
  // A refusal in the cost review ends the attempt before a request is sent. The confirmation stays
  // ticked, so the button can be pressed again at once.
  review.mockResolvedValueOnce(false);
  await button('Create suspended job').click();
  await shown('Batch job canceled during cost and permission review');
  expect(create).not.toHaveBeenCalled();
  // A lost answer leaves open whether the job was made, so the second attempt has to carry the
  // same token as the first.
  create.mockRejectedValueOnce(new Error('The answer was lost.'));
  // A notice covers the button, which has the focus again.
  await expect.element(button('Create suspended job')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await shown('The answer was lost.');
  await expect.element(button('Create suspended job')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await shown('Batch job created');
  // Both times the same.
  const made = { config: { ...config, clientRequestToken: '2' }, region: 'us-west-2' };
  expect(create.mock.calls).toEqual([[made], [made]]);
  expect(review).toHaveBeenLastCalledWith({
    operation: 's3-batch-job',
    region: 'us-west-2',
    resource: 'arn:aws:s3:::films/manifest.csv',
    usage: { objectCount: 1_234_567 },
    details: [
      'Account: active account',
      'Manifest lists about 1,234,567 object(s); S3 Batch Operations reads the final count from the locked manifest.',
      'Operation: S3InitiateRestoreObject',
    ],
  });
  // The list has moved to us-west-2, where the job is, while eu-west-1 still has none. The count
  // is 1 because the rejected attempt added nothing.
  await shown('S3 Batch Operations (1)');
  await expect
    .element(page.getByRole('combobox', { name: 'Region of the batch jobs' }))
    .toHaveTextContent('US West (Oregon) (us-west-2)');
});

test('a report of S3 Inventory names its files, and no number of objects', async () => {
  // The manifest of such a report has data files but no count, so the count and the amounts that
  // depend on it are null, not 0.
  preview.mockImplementationOnce(async ({ config }) => ({
    success: true,
    config,
    region: 'eu-west-1',
    warnings: [],
    manifest: { ...counted, objects: null, inventoryFiles: 1, inventoryFilesBytes: 350 },
    estimate: { ...estimate, objects: null, objectsUsd: null, totalUsd: null },
  }));
  await show();
  await button('New job').click();
  await page.getByLabelText('Batch manifest object ARN').fill('arn:aws:s3:::lists/a/manifest.json');
  await button('Review exact job').click();
  await expect
    .element(page.getByTestId('batch-manifest-preview'))
    .toHaveTextContent(
      /^S3 Inventory report: 1 data file \(350 B compressed\). Object count isn’t.*Data files:.*\(depends on object count\).*\$1.00 per million objects/,
    );
  // An address that ends in manifest.json selects the inventory format, which goes without a list
  // of fields.
  expect(preview.mock.lastCall![0].config.manifest.spec).toEqual({
    format: 'S3InventoryReport_CSV_20161130',
  });
  await page.getByRole('checkbox', { name: 'Confirm exact Batch Operations job' }).click();
  await button('Create suspended job').click();
  await shown('Batch job created');
  // With no count there is no usage to hand to the cost review, and a detail says so in words
  // instead.
  const [asked] = review.mock.lastCall!;
  expect(asked.usage).toBeUndefined();
  expect(asked.details).toContain('Final object count is read from the manifest by S3 Batch Operations.');
});

test('all jobs are listed, and each is asked about before it begins or ends', async () => {
  const waiting = {
    jobId: 'fedcba9876543210-2',
    description: 'Old films',
    operation: 'S3DeleteObjectTagging',
    status: 'Suspended',
    progressSummary: { totalNumberOfTasks: 1234 },
  };
  // The listing gives one job to a page, so a count of 2 shows that the pages were joined.
  jobs['eu-west-1'] = [
    { jobId: '0123456789abcdef-1', operation: 'S3DeleteObject', status: 'Complete' },
    waiting,
  ];
  await show();
  await shown('S3 Batch Operations (2)');
  const cards = page.getByRole('listitem');
  // The pattern ends at “Job detail” because a complete job can be neither confirmed nor
  // cancelled. Its operation is not one of those offered here, so it keeps the name that AWS gives
  // it.
  await expect
    .element(cards.first())
    .toHaveTextContent(/^0123456789abcdef...CompleteS3DeleteObjectCreated: —Job detail$/);
  await expect
    .element(cards.last())
    .toHaveTextContent(
      /SuspendedDelete object tagsOld films.*1,234 total, 0 succeeded, 0 failed.*ConfirmCancel$/,
    );
  await expectAccessible();

  answerApi({
    describeBatchJob: async ({ jobId }) => ({
      success: true,
      job: {
        ...{ jobId, status: 'Suspended', roleArn: role },
        failureReasons: [{ failureCode: 'NoSuchKey', failureReason: 'No list' }],
      },
    }),
  });
  await cards.last().getByRole('button', { name: 'Job detail' }).click();
  await expect
    .element(page.getByTestId('batch-job-detail'))
    .toHaveTextContent(/Role.*batch.*NoSuchKey: No list/);

  await button('Confirm job fedcba9876543210...').click();
  const question = page.getByRole('alertdialog');
  await expect.element(question).toHaveTextContent(/1,234 objects.*Old films/);
  // This is the button of the question, not the one on the card, so it only dismisses the question
  // and nothing is sent.
  await question.getByRole('button', { name: 'Cancel' }).click();
  expect(update).not.toHaveBeenCalled();
  await button('Confirm job fedcba9876543210...').click();
  await question.getByRole('button', { name: 'Begin job' }).click();
  await shown('Job fedcba98... confirmed');
  await expect.element(cards.last()).toHaveTextContent('Active');
  // A job that is active can no longer be confirmed, but it can still be cancelled, as the next
  // steps do.
  expect(button('Confirm job fedcba9876543210...').query()).toBeNull();

  // A refused request leaves the job and its button in place, and the next attempt asks the
  // question anew.
  update.mockResolvedValueOnce({ success: false, error: 'Not yours.' });
  await button('Cancel job fedcba9876543210...').click();
  await question.getByRole('button', { name: 'End job' }).click();
  await shown('Not yours.');
  await button('Cancel job fedcba9876543210...').click();
  await question.getByRole('button', { name: 'End job' }).click();
  await shown('Job fedcba98... cancelled');
  const address = { region: 'eu-west-1', jobId: waiting.jobId };
  expect(update).toHaveBeenLastCalledWith({
    ...address,
    requestedJobStatus: 'Cancelled',
    statusUpdateReason: 'Cancelled from Corvane',
  });
});

test('of very many jobs, the first are drawn, and the others when they are asked for', async () => {
  // At one job to a page, this takes 101 requests. The heading counts all of them, though only 100
  // cards are drawn.
  jobs['eu-west-1'] = Array.from({ length: 101 }, (_, id) => ({ jobId: `${id}`, status: 'Complete' }));
  await show();
  await shown('S3 Batch Operations (101)');
  const cards = page.getByRole('listitem');
  expect(cards.elements()).toHaveLength(100);
  await button('Show more (1)').click();
  await expect.poll(() => cards.elements()).toHaveLength(101);
});

test('opens the terminal with commands that make and list jobs', async () => {
  await show();
  // Reads the store at each call, so that polling sees a command that is set after the click.
  const prefilled = () => cliDialogStore.getState().prefilledCommand;
  await button('List Jobs via CLI').click();
  const list = 'aws s3control list-jobs --account-id YOUR_ACCOUNT_ID --region eu-west-1';
  await expect.poll(prefilled).toBe(list);
  await button('Create via CLI').click();
  await expect.poll(prefilled).toContain('"ObjectArn":"arn:aws:s3:::films/manifest.csv"');
});
