/*
 * Drives the transfer and migration dialogs in a browser page and checks what they show, what they
 * ask to be reviewed and what they send. Before each test the accounts, the mocks and the job list
 * are set back; a test then replaces single answers, opens a dialog with show and goes through
 * preflight, review and start. The mocks, jobs and tell are shared by the whole module, so the
 * tests must run one after another.
 */
import {
  type CrossProfilePreflightResult,
  generalWarnings,
} from '@corvane/bridge/cross-profile/preflight.ts';
import { sampleTransferJob } from '@corvane/bridge/cross-profile/sampleTransferJob.ts';
import type {
  CrossProfileTransferJob,
  CrossProfileTransferRequest,
} from '@corvane/bridge/cross-profile/transferJob.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore, savedAccountsStore } from '../../connections/index.ts';
import {
  answerApi,
  choose,
  expectAccessible,
  inWindow,
  listedFile,
  review,
  savedAccount,
} from '../../testing/index.ts';
import type { ToolDialogProps } from '../../window/index.ts';
import { MigrationToolDialog, TransferToolDialog } from './TransferToolDialog.tsx';

/**
 * A locator searches anew whenever it is used, so it can be made before anything is drawn. Menu
 * items and options are looked up through page instead of this dialog.
 */
const dialog = page.getByRole('dialog', { name: 'Bucket and cross-profile transfer' });
/**
 * A string must match the whole name; a pattern serves where only its beginning is of interest, as
 * in /^Resume: /.
 */
const button = (name: string | RegExp) => dialog.getByRole('button', { name, exact: true });
const field = (name: string) => dialog.getByLabelText(name, { exact: true });

const preflight = vi.fn<(request: CrossProfileTransferRequest) => Promise<CrossProfilePreflightResult>>();
const start = vi.fn<(request: CrossProfileTransferRequest) => Promise<object>>();
/**
 * The usual answer, which tests spread and change in part. Its 12 objects reach the review as the
 * usage, and its reviewedDestination has to come back in the options of the start request.
 */
const passed: CrossProfilePreflightResult = {
  success: true,
  checks: [{ id: 'source', label: 'Source access', status: 'pass', detail: 'Can be read.' }],
  warnings: ['Tags are left out.'],
  recommendedStrategy: 'relay',
  reviewedDestination: { bucket: 'backup', etags: { 'trip/a.jpg': null } },
  estimated: { objectCount: 12, exact: true },
};
/**
 * The list request reads this variable when it is called, so a test can assign new jobs halfway
 * and the next reading shows them.
 */
let jobs: CrossProfileTransferJob[];
/**
 * Set when the dialog subscribes to progress, so a test may call it only after that.
 */
let tell: (job: CrossProfileTransferJob) => void;

beforeEach(async () => {
  // The stored state is loaded first, so that loading it cannot replace the accounts set next.
  await savedAccountsStore.persist.rehydrate();
  savedAccountsStore.setState({
    accounts: [savedAccount('Home'), savedAccount('Work')],
    activeAccountId: 'Work',
  });
  jobs = [];
  // The reset also drops recorded calls and one-time answers left from the test before, which the
  // counts of calls below depend on.
  review.mockReset().mockResolvedValue(true);
  preflight.mockReset().mockResolvedValue(passed);
  start.mockReset().mockResolvedValue({ success: true, job: sampleTransferJob() });
  answerApi({
    crossProfileTransferPreflight: preflight,
    crossProfileTransferStart: start as never,
    crossProfileTransferList: async () => ({ success: true, jobs }),
    onCrossProfileTransferProgress(listener) {
      tell = listener;
      return () => {};
    },
    // Home has one bucket and any other account gets an error, so the usual pair shows a list that
    // works and one that fails. Just the first account of a request is answered, and an empty
    // request gets the id ''.
    unifiedBucketsList: async ({ accounts: [{ id } = { id: '' }] }) => {
      const common = { accountId: id, label: id, authMethod: 'accessKey', region: '' } as const;
      const isHome = id === 'Home';
      return {
        success: true,
        results: [
          { ...common, buckets: isHome ? ['backup'] : null, error: isHome ? null : 'The keys have expired.' },
        ],
      };
    },
    // No profile is offered by default; the test that adds "lab" replaces this answer alone and
    // keeps the rest.
    fetchAwsProfiles: async () => ({ success: true, profiles: [] }),
  });
});

/**
 * The given props are spread last, so a test can replace the folder, the items or the tab. The
 * cast lets the few props that matter here stand for all of them.
 */
const show = (props: Partial<ToolDialogProps> = {}, Dialog = TransferToolDialog) =>
  render(
    inWindow(
      <Dialog
        {...({
          isOpen: true,
          onOpenChange: () => {},
          bucketName: 'photos',
          items: [],
        } as never as ToolDialogProps)}
        currentPath="trip/"
        {...props}
      />,
    ),
  );

/**
 * Fills in just what is missing for a preflight: the source already comes from the active account
 * Work and the bucket photos.
 */
const fillDestination = async () => {
  await choose('Destination profile', 'Home');
  await field('Destination bucket').fill('backup');
};

test('a folder is sent to another profile once that was checked and its costs are accepted', async () => {
  await show();
  await expect.element(button('Run preflight')).toBeDisabled();
  // The failed listing for Work is reported, yet it does not keep the transfer from being filled
  // in.
  await expect
    .element(dialog.getByText('Some profiles could not enumerate buckets: Work: The keys have expired.'))
    .toBeVisible();
  await choose('Destination profile', 'Home');
  await field('Destination bucket').fill('b');
  await page.getByRole('option', { name: 'backup' }).click();
  // Whoever types it means the bucket's root.
  await field('Destination prefix').fill('/old/');
  await expectAccessible(dialog.element());
  // Enter does what the main button would do: here it runs the preflight, and after it has passed,
  // the same key asks for the review.
  await userEvent.keyboard('{Enter}');
  await expect.element(dialog.getByText('Source access: Can be read.')).toBeVisible();
  await expect.element(dialog.getByText('Selected route: Secure local relay')).toBeVisible();
  await expectAccessible(dialog.element());

  // Declining must leave the passed check in place, so that the review can be asked for again
  // without another preflight.
  review.mockResolvedValueOnce(false);
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => review.mock.calls).toHaveLength(1);
  await expect.element(button('Review cost and start')).toBeEnabled();
  expect(start).not.toHaveBeenCalled();

  // An answer without success has to be shown like a failure. The alert's title and message stand
  // in separate elements, so their text runs together without a space.
  start.mockResolvedValueOnce({ success: false, error: 'The destination profile “Home” is read-only.' });
  await button('Review cost and start').click();
  await expect
    .element(dialog.getByRole('alert'))
    .toHaveTextContent('Transfer not startedThe destination profile “Home” is read-only.');
  // The new job must be in the list before the start succeeds, because the dialog then shows the
  // jobs as they are read.
  jobs = [sampleTransferJob()];
  await button('Review cost and start').click();
  await expect.element(dialog.getByRole('listitem', { name: 'Copy photos/trip/ → backup/' })).toBeVisible();
  // The typed "/old/" is sent as "old/", without its leading slash.
  const asked = {
    operation: 'copy',
    strategy: 'auto',
    source: { accountId: 'Work', bucket: 'photos', prefix: 'trip/', region: 'eu-west-1' },
    destination: { accountId: 'Home', bucket: 'backup', prefix: 'old/', region: 'eu-west-1' },
    options: {
      conflictPolicy: 'skip',
      versionMode: 'current',
      preserveMetadata: true,
      preserveTags: true,
      preserveStorageClass: true,
      concurrency: 4,
      deleteSourceBucketWhenEmpty: false,
    },
  };
  // One preflight serves all three attempts: the declined one, the failed one and the one that
  // started.
  expect(preflight.mock.calls).toEqual([[asked]]);
  const { reviewedDestination } = passed;
  expect(start).toHaveBeenLastCalledWith({ ...asked, options: { ...asked.options, reviewedDestination } });
  expect(review).toHaveBeenLastCalledWith({
    operation: 's3-copy',
    region: 'eu-west-1',
    resource: 's3://backup/old/',
    usage: { objectCount: 12 },
    details: [
      'copy from photos to backup',
      'Profiles: Work → Home',
      'Transfer path: relay',
      'Source objects will be retained.',
    ],
    permissions: ['s3:GetObject', 's3:PutObject'],
    involvesOtherAccount: true,
  });
});

test('a folder that is named without its "/" is the destination, and its first object is reviewed', async () => {
  // With an endpoint of its own for Home, the direct route is called "Direct on the server".
  savedAccountsStore.setState({
    accounts: [{ ...savedAccount('Home'), endpointUrl: 'https://nas.example' }, savedAccount('Work')],
  });
  const firstKey = 'Best of/a.jpg';
  preflight.mockResolvedValue({
    ...passed,
    recommendedStrategy: 'direct',
    destinationPrefix: 'Best of/',
    firstKey,
  });
  await show();
  await fillDestination();
  await field('Destination prefix').fill('Best of');
  await button('Run preflight').click();
  await expect.element(dialog.getByText('Selected route: Direct on the server')).toBeVisible();
  await expect.element(dialog.getByText(`First object: ${firstKey}`)).toBeVisible();
  await button('Review cost and start').click();
  // The prefix was typed as "Best of", but the start must use the "Best of/" that the preflight
  // found.
  await expect.poll(() => start.mock.lastCall?.[0].destination.prefix).toBe('Best of/');
  expect(review.mock.lastCall![0].details).toContain(`First object: ${firstKey}`);
});

test('a check holds for what was checked alone, however late its answer comes', async () => {
  // This answer is held back until the test resolves it, after the form has changed.
  const slow = Promise.withResolvers<CrossProfilePreflightResult>();
  preflight.mockReturnValueOnce(slow.promise);
  await show();
  await fillDestination();
  await button('Run preflight').click();
  await expect.element(button('Checking…')).toBeVisible();
  await field('Destination prefix').fill('a');
  await expect.element(button('Run preflight')).toBeEnabled();
  // The prefix is back to what the slow check was asked for, so comparing the forms alone would
  // accept its answer. The edit in between has already ended that check.
  await field('Destination prefix').fill('');
  slow.resolve(passed);
  // A promise that never settles keeps this check running, so only Cancel can end it.
  preflight.mockReturnValueOnce(new Promise(() => {}));
  await button('Run preflight').click();
  await button('Cancel').click();
  await expect
    .element(dialog.getByRole('alert'))
    .toHaveTextContent('Preflight canceled. You can retry when the profiles and network are ready.');
  await expect.element(button('Review cost and start')).toBeDisabled();

  await button('Run preflight').click();
  await expect.element(button('Review cost and start')).toBeEnabled();
  // Any passed check is for the options it was asked with: another conflict policy takes away both
  // its results and the way to start.
  await choose('Conflict policy', 'Overwrite');
  await expect.element(button('Review cost and start')).toBeDisabled();
  await expect.element(dialog.getByText('Source access: Can be read.')).not.toBeInTheDocument();

  const checks = [{ id: 'a', label: 'Access', status: 'fail', detail: 'Denied.' }] as const;
  // A preflight can answer that it failed, with its checks, or be rejected outright. Both end in
  // the alert, and the first also lists what was found.
  preflight.mockResolvedValueOnce({
    ...passed,
    success: false,
    checks: [...checks],
    error: 'It cannot begin.',
  });
  await button('Run preflight').click();
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('It cannot begin.');
  await expect.element(dialog.getByText('Access: Denied.')).toBeVisible();
  await expect.element(button('Review cost and start')).toBeDisabled();
  preflight.mockRejectedValueOnce(new Error('The pipe is closed.'));
  await button('Run preflight').click();
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('The pipe is closed.');
});

test('what a migration or a move deletes is reviewed, with the permissions for it', async () => {
  await show({}, MigrationToolDialog);
  await fillDestination();
  // A migration takes the whole bucket, so there is no prefix to fill in, and the "trip/" of the
  // open folder is sent as ''.
  await expect.element(field('Source prefix')).not.toBeInTheDocument();
  await dialog.getByRole('checkbox', { name: 'Delete source bucket when verified empty' }).click();
  await button('Run preflight').click();
  await button('Review cost and start').click();
  await expect
    .poll(() => review.mock.lastCall)
    .toMatchObject([
      {
        details: [
          'migrate-bucket from photos to backup',
          'Profiles: Work → Home',
          'Transfer path: relay',
          'Verified source objects and all their versions will be deleted, and then the source bucket itself.',
        ],
        permissions: [
          's3:GetObject',
          's3:PutObject',
          's3:DeleteObject',
          's3:DeleteObjectVersion',
          's3:DeleteBucket',
        ],
        isOnlyQuestion: true,
      },
    ]);
  expect(preflight.mock.lastCall).toMatchObject([
    {
      source: { prefix: '' },
      options: { deleteSourceBucketWhenEmpty: true, migrateConfiguration: { objectLock: true, cors: true } },
    },
  ]);

  await dialog.getByRole('tab', { name: 'New transfer' }).click();
  await choose('Transfer operation', 'Move after verification');
  // AWS bills only what is read of it then.
  savedAccountsStore.setState({
    accounts: [
      savedAccount('Home', { endpointUrl: 'https://nas.test' }),
      savedAccount('Work', { region: 'eu-north-1' }),
    ],
  });
  // Work is read in eu-north-1 while Home has its own endpoint, so the review is for a download in
  // the source's region. A move of current versions needs no permission to delete versions or the
  // bucket.
  await button('Run preflight').click();
  await button('Review cost and start').click();
  await expect
    .poll(() => review.mock.lastCall)
    .toMatchObject([
      {
        operation: 's3-download',
        region: 'eu-north-1',
        permissions: ['s3:GetObject', 's3:PutObject', 's3:DeleteObject'],
        isOnlyQuestion: true,
      },
    ]);
});

test('one chosen object can get another name, and a new profile becomes the destination', async () => {
  const profiles = [{ profileName: 'lab', hasCredentials: true, region: 'eu-north-1' } as const];
  answerApi({ fetchAwsProfiles: async () => ({ success: true, profiles }) });
  // The leading slash belongs to the object's key here, so the source keeps "/trip/" unchanged,
  // unlike a destination prefix that is typed with one.
  await show({ items: [listedFile('/trip/a.jpg')], currentPath: '/trip/' });
  await expect.element(field('Source prefix')).toBeDisabled();
  await expect.element(dialog.getByText('1 selected object')).toBeVisible();
  await button('Add saved profile').click();
  await page.getByRole('menuitem', { name: /lab/ }).click();
  await expect.element(field('Destination profile')).toHaveTextContent('lab');
  // The blanks around the name are not sent.
  await field('Destination bucket').fill(' backup ');
  await field('Destination object key').fill('b.jpg');
  await button('Run preflight').click();
  await expect.element(button('Review cost and start')).toBeEnabled();
  // The id is given when the profile is added, so the test finds the account by its label.
  const lab = savedAccountsStore.getState().accounts.find(({ label }) => label === 'lab');
  expect(preflight.mock.lastCall).toMatchObject([
    {
      source: { accountId: 'Work', prefix: '/trip/' },
      destination: { accountId: lab?.id, bucket: 'backup', objectKey: 'b.jpg', region: 'eu-north-1' },
      keys: ['/trip/a.jpg'],
    },
  ]);
  await button(/^Copy behavior/).click();
  // Another name is offered for one object in its current version only. With all versions the
  // field goes away, and the name typed before must not be sent.
  await choose('Version mode', 'All versions and delete markers');
  await expect.element(field('Destination object key')).not.toBeInTheDocument();
  // The request carries 16, the most the field allows, instead of the 20 that is entered.
  await field('Transfer concurrency').fill('20');
  await choose('Transfer strategy', 'S3 Batch Operations');
  await expect.element(field('Manifest key')).toBeVisible();
  await expectAccessible(dialog.element());
  await button('Run preflight').click();
  await expect
    .poll(() => preflight.mock.lastCall?.[0])
    .toMatchObject({
      destination: expect.not.objectContaining({ objectKey: 'b.jpg' }),
      options: { concurrency: 16, versionMode: 'all', managed: { roleArn: '' } },
    });
});

test('keys for a new profile are entered on the way, which starts nothing', async () => {
  credentialsStore.setState({ accessKeyId: 'AKIA1' });
  answerApi({ createAwsProfile: async () => ({ success: true }) });
  await show();
  await fillDestination();
  // The check is passed first, so that the Enter pressed later in the profile's form would ask for
  // the review if it reached the transfer's form too.
  await button('Run preflight').click();
  await expect.element(button('Review cost and start')).toBeEnabled();
  await button('Add saved profile').click();
  await page.getByRole('menuitem', { name: 'Create access-key profile' }).click();
  await page.getByLabelText('Profile Name').fill('lab');
  await page.getByLabelText('AWS Access Key ID').fill('AKIA2');
  await page.getByLabelText('AWS Secret Access Key').fill('secret');
  await page.getByLabelText('AWS Region').fill('eu-north-1');
  await userEvent.keyboard('{Enter}');
  await expect.element(field('Destination profile')).toHaveTextContent('lab');
  // The added profile becomes the destination and leaves the source alone. As the destination is
  // now another one, the passed check no longer counts.
  await expect.element(field('Source profile')).toHaveTextContent('Work');
  await expect.element(button('Review cost and start')).toBeDisabled();
  // The one preflight is that from before the profile was added, and no review was asked for.
  expect([preflight.mock.calls.length, review.mock.calls.length]).toEqual([1, 0]);
  expect(savedAccountsStore.getState().accounts).toHaveLength(3);
});

test('the Transfer Center follows its jobs in their places, and does what its buttons say', async () => {
  const first = sampleTransferJob({ id: 'first', status: 'failed', failedObjects: 2, error: 'Denied' });
  // The card's text has to end with the tag warning, which shows that the general warnings after
  // it are left out there.
  const warnings = ['A tag was left out.', ...Object.values(generalWarnings)];
  const second = sampleTransferJob({ id: 'second', operation: 'move', warnings });
  jobs = [first, second];
  const resume = vi.fn().mockResolvedValueOnce({ success: false, error: 'The profile is read-only.' });
  const failures = [{ key: 'trip/a.jpg', error: 'It is archived.', at: '' }];
  // The first reading of the failures fails and later ones succeed, so "Try again" has something
  // to repair.
  const get = vi
    .fn()
    .mockResolvedValueOnce({ success: false, error: 'The disk is full.', code: 'ENOSPC' })
    .mockResolvedValue({ success: true, job: first, failures });
  answerApi({ crossProfileTransferResume: resume, crossProfileTransferGet: get });
  await show({ tab: 'jobs' });
  const cards = dialog.getByRole('list', { name: 'Transfers' }).getByRole('listitem');
  await expect.element(cards.first()).toHaveTextContent(/^Copyautofailed/);
  await expect.element(cards.last()).toHaveTextContent(/A tag was left out.$/);
  await expect.element(dialog.getByRole('tab', { name: /are running/ })).toBeVisible();
  await expectAccessible(dialog.element());

  // The news replaces the job with the same id where it stands, so "second" stays last. Its 1280
  // bytes are 1.25 KiB, shown as 1.3, and with it completed no job is running.
  tell({ ...second, status: 'completed', processedObjects: 1234, transferredBytes: 1280 });
  await expect.element(cards.last()).toHaveTextContent(/processed1,234.*transferred1.3 KiB/);
  await expect.element(dialog.getByRole('tab', { name: /are running/ })).not.toBeInTheDocument();
  // A job with an unknown id is put in front.
  tell(sampleTransferJob({ id: 'third', operation: 'migrate-bucket' }));
  await expect.element(cards.first()).toHaveTextContent(/^Migrate Bucket/);

  // Failures are fetched only once they are asked for, not with the list.
  expect(get).not.toHaveBeenCalled();
  await button('Show 2 retained failures').click();
  await expect.element(dialog.getByText('The disk is full.')).toBeVisible();
  await button('Try again').click();
  await expect.element(dialog.getByText('trip/a.jpg: It is archived.')).toBeVisible();

  await button(/^Resume: /).click();
  await expect.element(page.getByText('The profile is read-only.')).toBeVisible();
  expect(resume).toHaveBeenCalledExactlyOnceWith('first');

  // When a later reading fails, the error is shown and the cards already known stay.
  answerApi({
    crossProfileTransferList: async () => ({ success: false, error: 'The disk is gone.', code: 'EIO' }),
  });
  await button('Refresh').click();
  await expect.element(dialog.getByText('The disk is gone.')).toBeVisible();
  await expect.element(cards.first()).toBeVisible();
});
