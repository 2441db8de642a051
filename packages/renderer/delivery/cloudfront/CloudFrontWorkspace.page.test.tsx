/*
 * Drives the whole CloudFront workspace in a browser against a faked main process. The helper open
 * answers the common calls with one distribution, E1, and lets a test replace single answers or
 * start with an action. Tests then press controls by their accessible names and check both what
 * the page says and what was sent. Reviews are accepted unless a test declines them.
 */
import type { Api } from '@corvane/bridge/api.ts';
import type {
  DistributionConfig,
  ListedDistribution,
  OriginAccessControl,
} from '@corvane/bridge/delivery/distributions.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow, review } from '../../testing/index.ts';
import { CloudFrontWorkspace } from './CloudFrontWorkspace.tsx';

const ARN = 'arn:aws:cloudfront::123456789012:distribution/E1';
const site: ListedDistribution = {
  Id: 'E1',
  ARN,
  DomainName: 'e1.cloudfront.net',
  Status: 'Deployed',
  Enabled: true,
  Comment: '',
};
/**
 * This configuration is disabled while the listed distribution is enabled; the test of “Disable”
 * rests on that difference.
 */
const config: DistributionConfig = { CallerReference: '1', Comment: 'shop', Enabled: false };
/**
 * Updates are expected to send this eTag back along with the configuration read under it.
 */
const readSite = {
  success: true as const,
  distribution: { ...site, DistributionConfig: config },
  eTag: 'V1',
};

const dialog = page.getByRole('dialog');
/**
 * Names match exactly, as “Delete OAC” would otherwise also fit “Delete OAC shop”.
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
const manage = async (item: string) => {
  await press('Manage e1.cloudfront.net');
  await page.getByRole('menuitem', { name: item }).click();
};

/**
 * The given members are spread last and so replace the defaults. With an action the workspace
 * opens on the matching dialog, and no menu has to be used first.
 */
async function open(members: Partial<Api> = {}, action?: string): Promise<void> {
  answerApi({
    listDistributions: async () => ({ success: true, distributions: [site] }),
    getDistribution: async () => readSite,
    getBucketRegion: async () => ({ success: true, region: 'eu-west-1' }),
    listInvalidations: async () => ({ success: true, invalidations: [] }),
    ...members,
  });
  const request = action ? { action, nonce: 1 } : undefined;
  const others = { currentPath: '', section: undefined, onNavigate: vi.fn(), onOpenTool: vi.fn() };
  await render(inWindow(<CloudFrontWorkspace selectedBucket="photos" request={request} {...others} />));
}

beforeEach(() => {
  review.mockResolvedValue(true);
  // The endpoint is cleared each time because the first test leaves one set, which would replace
  // the workspace by the notice about AWS connections.
  credentialsStore.setState({ accessKeyId: 'AKIA1', buckets: ['photos'], endpointUrl: undefined });
});

test('shows the distributions, and on a compatible server why there are none', async () => {
  await open();
  // Row 0 is the header, so the distribution is row 1. Its cells run together in the text, and the
  // empty comment shows as a dash.
  await expect.element(page.getByRole('row').nth(1)).toHaveTextContent('E1e1.cloudfront.netDeployedEnabled—');
  await expectAccessible();
  credentialsStore.setState({ endpointUrl: 'http://nas.local:9000' });
  await expect.element(page.getByText('CloudFront needs an AWS connection')).toBeVisible();
});

test('a failed list is told, and not shown as an empty one', async () => {
  await open({
    listDistributions: async () => ({ success: false, error: 'No right.', code: 'AccessDenied' }),
  });
  await expect.element(page.getByRole('alert')).toHaveTextContent('CloudFront could not be loadedNo right.');
  // query() looks once without waiting, so it has to follow the awaited alert; before that, the
  // absence would prove nothing.
  expect(page.getByText('No distributions found').query()).toBeNull();
});

test('a distribution that may not read its bucket yet says how to let it', async () => {
  const createDistribution = vi.fn<Api['createDistribution']>(async () => readSite);
  const control = { Id: 'C1', Name: 'c', Description: '' };
  await open(
    {
      createOriginAccessControl: async () => ({
        success: true,
        originAccessControl: control,
        id: 'C1',
        eTag: 'V1',
      }),
      createDistribution,
      // The distribution itself is created, but the bucket's policy cannot be read, so the user is
      // given the policy to paste.
      getBucketPolicy: async () => ({ success: false, error: 'No right to read it.', code: 'AccessDenied' }),
    },
    'create-distribution',
  );
  await press('Create');
  await expect.element(dialog).toHaveTextContent('Action required: paste this bucket policy');
  await expect.element(dialog).toHaveTextContent(`"AWS:SourceArn": "${ARN}"`);
  await expect.element(page.getByText('No right to read it.')).toBeVisible();
  // The origin's domain name joins the selected bucket, photos, with the region answered for it,
  // eu-west-1. The control's id is the one returned when it was made.
  expect(createDistribution.mock.calls[0]![0]).toMatchObject({
    Origins: { Items: [{ DomainName: 'photos.s3.eu-west-1.amazonaws.com', OriginAccessControlId: 'C1' }] },
  });
});

test('what was made for a distribution that could not be created goes again, and what was entered stays', async () => {
  const deleteOriginAccessControl = vi.fn<Api['deleteOriginAccessControl']>(async () => ({ success: true }));
  const control = { Id: 'C1', Name: 'c', Description: '' };
  await open(
    {
      createOriginAccessControl: async () => ({
        success: true,
        originAccessControl: control,
        id: 'C1',
        eTag: 'V1',
      }),
      // The access control has been made by the time this fails, which is why C1 has to be deleted
      // again.
      createDistribution: async () => ({ success: false, error: 'Too many distributions.' }),
      deleteOriginAccessControl,
    },
    'create-distribution',
  );
  await dialog.getByLabelText('Comment').fill('Shop');
  await press('Create');
  await expect.element(page.getByText('Too many distributions.')).toBeVisible();
  // The calls are polled, since the deletion need not have been sent when the error shows.
  // Comparing the whole list also proves that it is sent once.
  await expect.poll(() => deleteOriginAccessControl.mock.calls).toEqual([[{ id: 'C1' }]]);
  await expect.element(dialog.getByLabelText('Comment')).toHaveValue('Shop');
});

test('“Disable” disables, whatever has become of the distribution since it was listed', async () => {
  const updateDistribution = vi.fn<Api['updateDistribution']>(async () => readSite);
  await open({ updateDistribution });
  await manage('Disable');
  await expect.element(page.getByText('Distribution disabled successfully')).toBeVisible();
  // The configuration read was already disabled, and it is sent as disabled. Flipping the value
  // that was read would have sent Enabled: true here.
  expect(updateDistribution.mock.calls).toEqual([[{ id: 'E1', config, eTag: 'V1' }]]);
});

test('an invalidation names its paths in the review, and stays when that is declined', async () => {
  const createInvalidation = vi.fn<Api['createInvalidation']>();
  review.mockResolvedValue(false);
  await open({ createInvalidation });
  await manage('Create Invalidation');
  // Nine paths are joined by blank lines, giving 17 lines of text. The blank ones are not counted:
  // usage says 9, the review lists the first 8, and the remaining 9 - 8 = 1 is summed up.
  const paths = Array.from({ length: 9 }, (_, index) => `/${index}`);
  await dialog.getByLabelText('Paths').fill(paths.join('\n\n'));
  await press('Invalidate');
  await expect
    .poll(() => review.mock.lastCall?.[0])
    .toMatchObject({
      usage: { invalidationPaths: 9 },
      details: [...paths.slice(0, 8), '…and 1 more path(s)'],
    });
  await expect.element(dialog.getByLabelText('Paths')).toHaveValue(paths.join('\n\n'));
  // This follows the check that the text is still there, so the declined review has been dealt
  // with by then.
  expect(createInvalidation).not.toHaveBeenCalled();
});

test('a configuration that others have changed is not overwritten, and the typed text stays', async () => {
  // Stands for the version on the server. The refused update moves it to V2, and getDistribution
  // reads the variable at each call, so the next read finds a distribution that has changed
  // meanwhile.
  let eTag = 'V1';
  const updateDistribution = vi.fn<Api['updateDistribution']>(async () => {
    eTag = 'V2';
    return { success: false, error: 'Distribution was modified.', code: 'PreconditionFailed' };
  });
  await open({ updateDistribution, getDistribution: async () => ({ ...readSite, eTag }) });
  await manage('Configuration & history');
  const editor = dialog.getByRole('textbox', { name: 'CloudFront distribution configuration JSON' });
  await expect.element(editor).toHaveTextContent('shop');
  // Nothing has been edited yet, so there is nothing to review.
  await expect.element(page.getByRole('button', { name: 'Review changes' })).toBeDisabled();
  await editor.fill('{"Comment":"mine"}');
  await press('Review changes');
  await press('Confirm update');
  await expect.element(page.getByText('Distribution was modified.')).toBeVisible();
  // The update carries V1, the version the editing began with. A single call shows that the
  // refusal was not followed by another attempt with V2, which would have overwritten the other
  // change.
  expect(updateDistribution.mock.calls).toEqual([[{ id: 'E1', config: { Comment: 'mine' }, eTag: 'V1' }]]);
  await expect.element(dialog).toHaveTextContent('The distribution has changed since you began');
  await expect.element(editor).toHaveTextContent('{"Comment":"mine"}');
  // Only discarding brings the server's configuration back into the editor; until then the typed
  // text outlasts the newer version.
  await press('Discard my changes');
  await expect.element(editor).toHaveTextContent('shop');
});

test('origin access controls are made and deleted; one in use stays, and says why', async () => {
  const control = { Id: 'C1', Name: 'shop', Description: '' };
  // The fake server's list. Creating and deleting replace it, and listing returns its present
  // value, so the dialog shows a change only when it reads the list again.
  let controls: OriginAccessControl[] = [control];
  const createOriginAccessControl = vi.fn<Api['createOriginAccessControl']>(async ({ name }) => {
    const made = { Id: 'C2', Name: name, Description: '' };
    controls = [control, made];
    return { success: true, originAccessControl: made, id: 'C2', eTag: 'V1' };
  });
  await open(
    {
      listOriginAccessControls: async () => ({ success: true, originAccessControls: controls }),
      createOriginAccessControl,
      async deleteOriginAccessControl({ id }) {
        // C1 is refused and stays in the list; any other id leads back to the list with C1 alone.
        if (id === 'C1') return { success: false, error: 'This OAC is in use.' };
        controls = [control];
        return { success: true };
      },
    },
    'origin-access-controls',
  );
  await expect.element(page.getByText('Existing OACs (1)')).toBeVisible();
  await expectAccessible();
  // A name of spaces alone counts as empty. Around a real name they are cut off: “ blog ” is sent
  // as “blog”.
  await dialog.getByLabelText('OAC name').fill('  ');
  await expect.element(page.getByRole('button', { name: 'Create OAC' })).toBeDisabled();
  await dialog.getByLabelText('OAC name').fill(' blog ');
  await press('Create OAC');
  await expect
    .element(dialog)
    .toHaveTextContent('Created OAC blog (C2). It is not attached to a distribution.');
  expect(createOriginAccessControl.mock.calls).toEqual([[{ name: 'blog', description: '' }]]);
  await expect.element(dialog.getByLabelText('OAC name')).toHaveValue('');

  // Found by its title, because the dialog with the list has the same role.
  const confirmation = page.getByRole('dialog', { name: 'Delete Origin Access Control?' });
  await press('Delete OAC shop');
  await press('Delete OAC');
  await expect.element(confirmation).toHaveTextContent('This OAC is in use.');
  // A refused deletion leaves the confirmation open with its reason, so it is canceled before the
  // next control is chosen.
  await press('Cancel');
  await press('Delete OAC blog');
  await press('Delete OAC');
  await expect.element(dialog).toHaveTextContent('Deleted OAC blog (C2).');
  // One was listed, blog made it two, and its deletion brings the count back to one.
  await expect.element(page.getByText('Existing OACs (1)')).toBeVisible();
});

test('origin access controls close with their connection, and the next one does not open them', async () => {
  await open(
    { listOriginAccessControls: async () => ({ success: true, originAccessControls: [] }) },
    'origin-access-controls',
  );
  await expect.element(page.getByText('No Origin Access Controls found')).toBeVisible();
  credentialsStore.setState({ endpointUrl: 'http://nas.local:9000' });
  await expect.element(page.getByText('CloudFront needs an AWS connection')).toBeVisible();
  credentialsStore.setState({ endpointUrl: undefined });
  // Waiting for the row ensures that the workspace is back before the dialog is looked for, since
  // query() does not wait.
  await expect.element(page.getByRole('row').nth(1)).toHaveTextContent('E1');
  expect(dialog.query()).toBeNull();
});
