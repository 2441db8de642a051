/*
 * Renders the context panel alone against stubbed answers and reads the facts back by their
 * labels. `main` is the set of good answers that is in force before each test, and the tests
 * replace single calls to refuse, to count requests or to fail once. Together they tell apart a
 * value that is there, one that could not be read and one that the provider does not have. The
 * last test follows the list of prefixes through an error, a retry and a copy.
 */
import type { Api } from '@corvane/bridge/api.ts';
import type { CompatibleProfile } from '@corvane/bridge/connections/compatibleEndpoints.ts';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore, useProviderCapabilities } from '../../../connections/index.ts';
import { answerApi, expectAccessible, inWindow } from '../../../testing/index.ts';
import { inspectorStore } from '../../../window/index.ts';
import { PolicyContextPanel } from './PolicyContextPanel.tsx';

/**
 * Eight tags against the limit of six badges leave the "+2" that the first test looks for.
 */
const tags = Array.from({ length: 8 }, (_, number) => ({ key: `t${number}`, value: 'x' }));
const main: Partial<Api> = {
  getObjectMetadata: async () => ({ success: true, metadata: { contentLength: 1536, userMetadata: {} } }),
  getObjectTagging: async () => ({ success: true, tags }),
  getBucketTagging: async () => ({ success: true, tags: [] }),
  getBucketRegion: async () => ({ success: true, region: 'eu-west-1' }),
  getBucketVersioning: async () => ({ success: true, status: 'Suspended', mfaDelete: 'Disabled' }),
  getPublicAccessBlock: async () => ({ success: true, config: { BlockPublicAcls: true } }),
  getBucketAcl: async () => ({ success: true, acl: { owner: { id: 'ada' }, grants: [] } }),
  getBucketCors: async () => ({
    success: true,
    rules: [{ AllowedMethods: ['GET'], AllowedOrigins: ['*'] }],
  }),
  listObjectsForBucket: async () => ({ success: true, isTruncated: false, objects: [] }),
};

const panel = <PolicyContextPanel bucketName="photos" text="" onRestore={undefined} />;

/** What stands beside or below a label, in the last place that has it. */
const factOf = (label: string) =>
  page.getByText(label, { exact: true }).last().element().nextElementSibling?.textContent;
/**
 * Collects several facts into one object, so that a poll can compare them all at once and a
 * failure shows every value.
 */
const factsOf = (...labels: string[]) => Object.fromEntries(labels.map((label) => [label, factOf(label)]));
const settings = ['Versioning', 'Public access', 'ACL grants', 'CORS rules'];

// The selected object is in a store that outlives the test, so it is set before and removed after.
// Without it the panel would show only a hint in place of the object's facts.
beforeEach(() => {
  credentialsStore.setState({ endpointUrl: undefined });
  inspectorStore.setState({ selectedObjectKey: 'docs/a.pdf' });
  onTestFinished(() => void inspectorStore.setState({ selectedObjectKey: undefined }));
  answerApi(main);
});

test('tells of the selected object and its bucket what a policy needs', async () => {
  await render(inWindow(panel));
  // The facts arrive separately, hence the poll. 1536 bytes are 1.5 times 1024, shown as "1.50
  // KB". "Tags" stands under the object and under the bucket; the last one is the bucket's, whose
  // list is empty.
  await expect
    .poll(() => factsOf('Size', 'Region', ...settings, 'Tags'))
    .toEqual({
      Size: '1.50 KB',
      Region: 'eu-west-1',
      Versioning: 'Suspended',
      'Public access': 'Partial',
      'ACL grants': '0 grants',
      'CORS rules': '1 rule',
      Tags: 'No tags',
    });
  await expect.element(page.getByText('arn:aws:s3:::photos/docs/a.pdf')).toBeVisible();
  await expect.element(page.getByText('+2')).toBeVisible();
  // The metadata names no storage class, and then the whole row is left out.
  expect(page.getByText('Storage').query()).toBeNull();
  await expectAccessible();

  // Changing the store is enough: the mounted panel follows the selection.
  inspectorStore.setState({ selectedObjectKey: undefined });
  await expect.element(page.getByText('Select an object in the list to see its ARN')).toBeVisible();
});

test('what could not be read is unavailable, not missing', async () => {
  const deny = async () => ({ success: false, code: 'AccessDenied', error: 'Access Denied' }) as const;
  answerApi({
    getObjectMetadata: deny,
    getObjectTagging: deny,
    getBucketTagging: deny,
    getBucketVersioning: deny,
    getPublicAccessBlock: deny,
    getBucketAcl: deny,
    getBucketCors: deny,
  });
  await render(inWindow(panel));
  // Seven are the object's size and tags, the four settings and the bucket's tags. The Region is
  // not among the refused calls.
  await expect.poll(() => page.getByText('Unavailable').elements()).toHaveLength(7);
  // The reason follows the word within the same element, so the text content runs them together.
  expect(factOf('ACL grants')).toBe('UnavailableYou lack the permission s3:GetBucketAcl.');
});

/** The rest of the window has long known what the server has. */
function KnownProvider() {
  // Holds the panel back until the provider's profile is there. Mounted earlier, the facts could
  // ask before it is known what the server lacks.
  return useProviderCapabilities().profile && panel;
}

test('nothing asks a server for a setting that it does not have', async () => {
  const unsupported = { status: 'unsupported' } as const;
  const capabilities = {
    versioning: unsupported,
    publicAccessBlock: unsupported,
    acl: unsupported,
    cors: unsupported,
    tagging: unsupported,
  };
  // Only the label and the capabilities matter here, so the cast lets the rest of the profile be
  // absent.
  const profile = { label: 'NAS', capabilities } as Partial<CompatibleProfile> as CompatibleProfile;
  credentialsStore.setState({ endpointUrl: 'https://nas.example' });
  // One spy serves all five calls, so a single request for any of them fails the test.
  const ask = vi.fn(async () => ({ success: false, error: 'What?' }) as const);
  answerApi({
    compatibleEndpointAnalyze: async () => ({ success: true, profile }) as never,
    getBucketVersioning: ask,
    getPublicAccessBlock: ask,
    getBucketAcl: ask,
    getBucketCors: ask,
    getObjectTagging: ask,
  });
  await render(inWindow(<KnownProvider />));
  // Five are the four settings and the object's tags. The bucket's tags are read without regard to
  // the capability and are not counted here.
  await expect.poll(() => page.getByText('Not supported').elements()).toHaveLength(5);
  expect(ask).not.toHaveBeenCalled();
});

test('offers the ARNs of the folders that a bucket begins with', async () => {
  const listObjectsForBucket = vi.fn<Api['listObjectsForBucket']>();
  // The two answers are used up in order: the first load fails, and the click on Retry gets the
  // second.
  listObjectsForBucket.mockResolvedValueOnce({ success: false, error: 'Slow down', objects: [] });
  listObjectsForBucket.mockResolvedValueOnce({
    success: true,
    isTruncated: true,
    objects: [
      { key: 'a b/', isFolder: true, size: 0 },
      { key: 'c.txt', isFolder: false, size: 1 },
    ],
  });
  const writeClipboardText = vi.fn(async () => {});
  answerApi({ listObjectsForBucket, writeClipboardText });
  await render(inWindow(panel));
  await expect.element(page.getByRole('alert')).toHaveTextContent('Couldn’t list prefixes: Slow down');
  await page.getByRole('button', { name: 'Retry' }).click();
  await expect.element(page.getByText('Showing prefixes from the first 50 keys only')).toBeVisible();
  // Of the two entries only the folder `a b/` becomes a list item; `c.txt` is no prefix.
  expect(page.getByRole('listitem').filter({ hasText: 'arn:' }).elements()).toHaveLength(1);
  await page.getByRole('button', { name: 'Copy a b/' }).click();
  // The space stays as it is, since an ARN in a policy holds the key itself and not its
  // URL-encoded form.
  expect(writeClipboardText).toHaveBeenCalledExactlyOnceWith('arn:aws:s3:::photos/a b/*');
  expect(listObjectsForBucket).toHaveBeenLastCalledWith({ bucketName: 'photos', maxKeys: 50 });
});
